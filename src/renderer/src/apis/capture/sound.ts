import { stopTracks } from './VideoSampler';

const FFT_SIZE = 2048;

/** What is captured came without its sound. */
export class NoSoundError extends Error {
  override name = 'NoSoundError';
}

/** Fails, and ends the stream, when there is nothing to hear. */
export function requireSound(stream: MediaStream, message = 'The captured screen has no sound'): MediaStream {
  if (stream.getAudioTracks().length > 0) return stream;
  stopTracks(stream);
  throw new NoSoundError(message);
}

/** Listens without playing anything. `smoothing` is the weight of the analysis before. */
export function openAnalyser(
  stream: MediaStream,
  smoothing: number,
): { context: AudioContext; analyser: AnalyserNode } {
  const context = new AudioContext();
  const analyser = context.createAnalyser();
  analyser.fftSize = FFT_SIZE;
  analyser.smoothingTimeConstant = smoothing;
  context.createMediaStreamSource(stream).connect(analyser);
  return { context, analyser };
}

/** Nobody has to touch the page first. */
export function keepListening(context: AudioContext | null): void {
  if (context?.state === 'suspended') void context.resume();
}
