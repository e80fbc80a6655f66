import { ScreenRegionAnalyzer } from '@/lib/screenRegions';
import { AudioReactiveService } from './AudioReactiveService';
import { CameraCapturerService } from './CameraCapturerService';
import { ScreenCapturerService } from './ScreenCapturerService';

export { CameraCapturerService } from './CameraCapturerService';
export type { CaptureConfig, FrameListener } from './PixelCapturer';
export { isHostCapture, ScreenCapturerService } from './ScreenCapturerService';
export * from './sound';
export { stopTracks } from './VideoSampler';

/** What the computer shows, plays and sees: one of each for the whole program. */
export const screenCapturerService = new ScreenCapturerService();
export const cameraCapturerService = new CameraCapturerService();
export const audioReactiveService = new AudioReactiveService();
/** Remembers one hue for all who use it. */
export const screenRegionAnalyzer = new ScreenRegionAnalyzer();
