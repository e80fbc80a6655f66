import { keepListening, openAnalyser, requireSound, stopTracks } from '@/apis/capture';
import { deviceManager } from '@/apis/hid';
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

/** The keyboard that shows the music. */
let playedOn: string | null = null;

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
    if (playedOn !== null) window.lightEngine?.syncLightData(data.data, playedOn);
    return;
  }
  keepListening(audioContext);
  if (!musicAnalyser) return;
  const spectrum = new Uint8Array(musicAnalyser.frequencyBinCount);
  musicAnalyser.getByteFrequencyData(spectrum);
  post(worker, { type: 'audio-data', frequencyData: spectrum.buffer }, [spectrum.buffer]);
}

function setupAudioProcessing(stream: MediaStream): void {
  const store = useLightStore.getState();
  store.setMusicStream(stream);
  // Somebody ends the sharing, or the headset that played is pulled out.
  const end = () => useLightStore.getState().musicStream === stream && stopCapture();
  stream.getTracks().forEach((track) => track.addEventListener('ended', end));
  // The worker smooths, each mode in its own way.
  const { context, analyser } = openAnalyser(stream, 0);
  store.setAudioContext(context);
  store.setMusicAnalyser(analyser);

  const worker = new Worker(new URL('../../workers/music/musicWorker.ts', import.meta.url), { type: 'module' });
  worker.onmessage = (event: MessageEvent<MusicReply>) => answerWorker(worker, event);
  store.setMusicWorker(worker);
  post(worker, { type: 'start' });
}

/** Lets this keyboard show the music, and no other. The music runs without one too. */
export function playOn(deviceId: string | null, deviceType: number): void {
  playedOn = deviceId;
  const { lightEngine } = window;
  if (!lightEngine || deviceId === null) return;
  const path = deviceManager.getDevice(deviceId)?.getDeviceInfo()?.path ?? '';
  const dataLength = lightFrameDataLength(deviceType);
  Promise.all([
    lightEngine.loadScene({ mode: 'music-compute', canvasWidth: 430, canvasHeight: 275 }),
    lightEngine.addDevice({ deviceId, path, dataLength, maxIndex: 0, keyPositions: [] }),
  ]).catch((error) => console.error('[Music] 键盘注册失败:', error));
}

/**
 * Captures the sound of this computer for the music mode. Rejects when that fails, and then leaves nothing open; so does
 * a start that was stopped meanwhile.
 */
export async function startCapture(): Promise<void> {
  const endings = () => useLightStore.getState().musicEndings;
  const mine = endings();
  shown = null;
  const stream = await navigator.mediaDevices.getDisplayMedia(CAPTURE);
  if (mine !== endings() || useLightStore.getState().openMusicService) return stopTracks(stream);
  try {
    requireSound(stream);
    useLightStore.getState().setOpenMusicService(true);
    setupAudioProcessing(stream);
  } catch (error) {
    stopTracks(stream);
    stopCapture();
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
