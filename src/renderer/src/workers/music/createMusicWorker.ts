/*
 * Answers the page's messages one by one, with the configuration, music state and beat detector
 * kept in a closure between them. A spectrum is turned into a frame at once, and is answered only
 * if a frame comes back. The ticks run on their own timer and do not depend on spectra or on a
 * configuration.
 */
import { createBeatDetector } from './beatDetector';
import { computeLightData } from './computeLightData';
import type { MusicReply, MusicRequest, MusicWorkerConfig } from './protocol';
import { createInitialState, forgetMode } from './state';

const TICK = 16;

const given = (value: unknown) => value !== undefined && value !== null;

function isComplete(config: Partial<MusicWorkerConfig>): config is MusicWorkerConfig {
  const { keyPosition, lightParams, musicMode, ...rest } = config;
  const { totalColumns, totalRows, themeColor, heartColor, keyPositionMaxIndex } = rest;
  // These three must be truthy, but the other five only need to be neither undefined nor null, so
  // a `keyPositionMaxIndex` of 0 still counts as given.
  return Boolean(keyPosition && lightParams && musicMode)
    && [totalColumns, totalRows, themeColor, heartColor, keyPositionMaxIndex].every(given);
}

/** Turns spectra into light frames, at its own pace. Returns what takes the page's messages. */
export function createMusicWorker(post: (reply: MusicReply) => void): (request: MusicRequest) => void {
  let timer: ReturnType<typeof setInterval> | undefined;
  let config: MusicWorkerConfig | null = null;
  let state = createInitialState();
  const detector = createBeatDetector();

  const configure = (update: Partial<MusicWorkerConfig>) => {
    if (!config) {
      // An incomplete first update is dropped, not collected, so the whole configuration has to
      // come in one message. Later ones may be partial.
      if (isComplete(update)) config = update;
      return;
    }
    // Has to come before the assignment, which overwrites the old mode compared here.
    if (update.musicMode && update.musicMode !== config.musicMode) forgetMode(state);
    Object.assign(config, update);
  };

  return (request) => {
    switch (request.type) {
      case 'start':
        // Without this a second start would leave the first timer ticking with no handle to stop
        // it.
        clearInterval(timer);
        timer = setInterval(() => post({ type: 'tick' }), TICK);
        break;
      case 'stop':
        clearInterval(timer);
        // The configuration outlives a stop, so a new start can go on with it.
        state = createInitialState();
        detector.reset();
        break;
      case 'audio-data': {
        const data = computeLightData(new Uint8Array(request.frequencyData), state, config, detector);
        if (data) post({ type: 'light-data', data });
        break;
      }
      case 'update-config':
        configure(request.config);
    }
  };
}
