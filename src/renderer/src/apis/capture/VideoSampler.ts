import type { PixelFrame } from '@/lib/screenRegions';
import { type Context2d, newSurface } from '@/lib/surface';
import { within } from '@shared/promises';

interface SampleSize {
  width: number;
  height: number;
}

export const stopTracks = (stream: MediaStream) => stream.getTracks().forEach((track) => track.stop());

const FIRST_PICTURE_LIMIT = 5000;

/** Small pictures of a stream, which ends with it. */
export class VideoSampler {
  private readonly video = document.createElement('video');
  private surface: Context2d;

  constructor(private readonly stream: MediaStream, { width, height }: SampleSize) {
    this.surface = newSurface(width, height);
    Object.assign(this.video, { muted: true, playsInline: true, srcObject: stream });
  }

  play = () => this.video.play();

  async firstPicture(): Promise<void> {
    if (this.hasPicture()) return;
    const loaded = new Promise((resolve) => this.video.addEventListener('loadeddata', resolve, { once: true }));
    await within(FIRST_PICTURE_LIMIT, loaded, 'The captured stream shows no picture');
  }

  hasPicture = () => this.video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;

  isDead = () => this.stream.getVideoTracks()[0]?.readyState !== 'live';

  resize({ width, height }: SampleSize): void {
    this.surface = newSurface(width, height);
  }

  read(isMirrored = false): PixelFrame {
    const { surface } = this;
    const { width, height } = surface.canvas;
    surface.setTransform(isMirrored ? -1 : 1, 0, 0, 1, isMirrored ? width : 0, 0);
    surface.drawImage(this.video, 0, 0, width, height);
    return { data: surface.getImageData(0, 0, width, height).data, width, height };
  }

  close(): void {
    stopTracks(this.stream);
    this.video.srcObject = null;
  }
}
