import { runTimer } from '@/workers/timers';
import type { AudioBandData } from '@shared/lightScene';
import { extractAudioData } from './audioBands';
import { keepListening, openAnalyser, requireSound } from './sound';
import { stopTracks } from './VideoSampler';

export interface SoundSource {
  type: 'desktop' | 'system';
  close(): void | Promise<void>;
}

type Hear = (data: AudioBandData) => void;

/** The host listens to the system itself. Where it cannot, this rejects. */
export async function openRtAudio(hear: Hear): Promise<SoundSource> {
  const host = window.ipcBridge!.ipcRenderer;
  await host.invoke('rtaudio:start');
  const stopListening = host.on('rtaudio:data', (_event, data) => hear(data as AudioBandData));
  return {
    type: 'system',
    close: async () => {
      stopListening();
      await host.invoke('rtaudio:stop');
    },
  };
}

const SMOOTHING = 0.8;

async function captureDesktop(): Promise<MediaStream> {
  const host = window.ipcBridge?.ipcRenderer;
  if (!host) return navigator.mediaDevices.getDisplayMedia({ video: true, audio: true });
  const noPicture = { width: 0, height: 0 };
  const [source] = await host.invoke('desktop-capturer:getSources', {
    types: ['screen', 'window'],
    thumbnailSize: noPicture,
  });
  if (!source) throw new Error('未找到可捕获的音频源');
  const desktop = { mandatory: { chromeMediaSource: 'desktop', chromeMediaSourceId: source.id } };
  return navigator.mediaDevices.getUserMedia({ audio: desktop, video: desktop } as MediaStreamConstraints);
}

/** The page captures the desktop and listens to its sound. `end` is told when the capture is ended from outside. */
export async function openDesktopCapturer(hear: Hear, end: () => void): Promise<SoundSource> {
  const stream = requireSound(await captureDesktop(), '未捕获到音频轨道，请确保选择了包含音频的源');
  try {
    const { context, analyser } = openAnalyser(stream, SMOOTHING);
    const magnitudes = new Uint8Array(analyser.frequencyBinCount);
    const stopTimer = runTimer('audio-response', 16, () => {
      keepListening(context);
      analyser.getByteFrequencyData(magnitudes);
      hear(extractAudioData(magnitudes, context.sampleRate));
    });
    stream.getTracks().forEach((track) => track.addEventListener('ended', end, { once: true }));
    return {
      type: 'desktop',
      close: async () => {
        stopTimer();
        stopTracks(stream);
        await context.close();
      },
    };
  } catch (error) {
    stopTracks(stream);
    throw error;
  }
}
