import { keepListening, openAnalyser, requireSound, stopTracks } from '@/apis/capture';
import { deviceManager } from '@/apis/hid';
import { useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { useLightStore } from '@/store/device';
import type { MusicReply, MusicRequest, MusicWorkerConfig } from '@/workers/music/protocol';
import { lightFrameDataLength } from '@shared/keyboard';

/** What makes speech clearer spoils music. */
const CAPTURE: DisplayMediaStreamOptions = {
  video: { displaySurface: 'monitor' },
  audio: { echoCancellation: false, noiseSuppression: false, autoGainControl: false },
};

/** The newest frame, for those who draw it. */
let shown: readonly number[] | null = null;
export const newestFrame = () => shown;

const pathOf = (deviceId: string | null) =>
  (deviceId && deviceManager.getDevice(deviceId)?.getDeviceInfo()?.path) || '';

/** Where the keyboard is that the music was started for. */
let playedAt = '';
export const isPlayedOn = (deviceId: string | null) => pathOf(deviceId) === playedAt;

const post = (worker: Worker, request: MusicRequest, transfer: Transferable[] = []) =>
  worker.postMessage(request, transfer);

/** Tells the running mode what changed; without one nobody needs to know. */
export function configureMusic(config: Partial<MusicWorkerConfig>): void {
  const { musicWorker } = useLightStore.getState();
  if (musicWorker) post(musicWorker, { type: 'update-config', config });
}

/** Reads what it needs from the store at each tick: whoever closes the service there silences it at once. */
function answerWorker(worker: Worker, { data }: MessageEvent<MusicReply>): void {
  const { audioContext, musicAnalyser, musicWorker } = useLightStore.getState();
  if (musicWorker !== worker) return;
  if (data.type === 'light-data') {
    shown = data.data;
    window.lightEngine?.syncLightData(data.data);
    return;
  }
  keepListening(audioContext);
  if (!musicAnalyser) return;
  const spectrum = new Uint8Array(musicAnalyser.frequencyBinCount);
  musicAnalyser.getByteFrequencyData(spectrum);
  post(worker, { type: 'audio-data', frequencyData: spectrum.buffer }, [spectrum.buffer]);
}

function setupAudioProcessing(stream: MediaStream, config: MusicWorkerConfig): void {
  const store = useLightStore.getState();
  store.setMusicStream(stream);
  stream.getVideoTracks()[0]?.addEventListener('ended', () => {
    if (useLightStore.getState().musicStream === stream) stopCapture();
  });
  // The worker smooths, each mode in its own way.
  const { context, analyser } = openAnalyser(stream, 0);
  store.setAudioContext(context);
  store.setMusicAnalyser(analyser);

  const worker = new Worker(new URL('../../workers/music/musicWorker.ts', import.meta.url), { type: 'module' });
  worker.onmessage = (event: MessageEvent<MusicReply>) => answerWorker(worker, event);
  store.setMusicWorker(worker);
  post(worker, { type: 'update-config', config });
  post(worker, { type: 'start' });
}

/** Only the connected keyboard's frames are sent; the music runs without one too. */
async function registerKeyboard(): Promise<void> {
  const deviceId = useActiveDeviceStore.getState().connectedDeviceId;
  if (!window.lightEngine || !deviceId) return;
  const dataLength = lightFrameDataLength(useDeviceInfoStore.getState().deviceInfoData.deviceType);
  await window.lightEngine.loadScene({ mode: 'music-compute', canvasWidth: 430, canvasHeight: 275 });
  await window.lightEngine.addDevice({ deviceId, path: playedAt, dataLength, maxIndex: 0, keyPositions: [] });
}

/**
 * Captures the sound of this computer and lets the keyboard show it. Rejects when that fails, and then leaves nothing
 * open; so does a start that was stopped meanwhile.
 */
export async function startCapture(config: () => MusicWorkerConfig): Promise<void> {
  const endings = () => useLightStore.getState().musicEndings;
  const mine = endings();
  shown = null;
  const stream = await navigator.mediaDevices.getDisplayMedia(CAPTURE);
  if (mine !== endings() || useLightStore.getState().openMusicService) return stopTracks(stream);
  try {
    requireSound(stream);
    playedAt = pathOf(useActiveDeviceStore.getState().connectedDeviceId);
    useLightStore.getState().setOpenMusicService(true);
    await registerKeyboard();
    if (mine !== endings()) return stopTracks(stream);
    setupAudioProcessing(stream, config());
  } catch (error) {
    stopTracks(stream);
    if (mine === endings()) stopCapture();
    throw error;
  }
}

/** Lets the host forget the scene. Harmless when it has none. */
export function releaseEngine(): void {
  void window.lightEngine?.stop().catch(() => {});
  void window.lightEngine?.unloadScene().catch(() => {});
}

/** Ends the music mode. Harmless when nothing runs. */
export function stopCapture(): void {
  useLightStore.getState().closeMusicService();
  releaseEngine();
}
