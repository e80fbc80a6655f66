import type { ScreenCaptureOptions } from '@shared/channels';
import type { FrameListener, PictureSource } from './PixelCapturer';

/** The host takes the pictures and makes them small. */
export async function openHostScreen(options: ScreenCaptureOptions, show: FrameListener): Promise<PictureSource> {
  const host = window.screenCapture!;
  const stopListening = host.onFrameData(({ data, width, height }) =>
    show({ data: new Uint8ClampedArray(data), width, height })
  );
  const close = async () => {
    stopListening();
    await host.stop().catch(() => {});
  };
  try {
    const answer = await host.start(options);
    if (answer?.success === false) throw new Error(answer.error);
  } catch (error) {
    await close();
    throw error;
  }
  return { configure: (config) => void host.updateConfig(config), close };
}
