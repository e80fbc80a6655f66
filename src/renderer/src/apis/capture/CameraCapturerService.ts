/*
 * Supplies `PixelCapturer` with frames from a real camera. `open` turns away virtual cameras by
 * their names, before the stream is requested and again on the stream itself, and then samples the
 * video on a timer. Size and rate reach the running source through `configure`, mirroring is
 * looked up at each frame, and another device takes a stop and a new start.
 */
import type { PixelFrame } from '@/lib/screenRegions';
import { runFrameTimer } from '@/workers/timers';
import { type CaptureConfig, PixelCapturer, type PictureSource } from './PixelCapturer';
import { stopTracks, VideoSampler } from './VideoSampler';

/** Cameras that show no picture of the room. */
const VIRTUAL_CAMERA_PATTERNS = [
  /^screen:/,
  /^window:/,
  /screen.capture.recorder/,
  /obs.virtual/,
  /obs-camera/,
  /manycam/,
  /splitcam/,
  /xsplit/,
  /epoccam/,
  /iriun/,
  /droidcam/,
  /mmhmm/,
  /snap.camera/,
  /nvidia.broadcast/,
  /virtual.*cam/,
  /cam.*virtual/,
];

interface CameraConfig extends CaptureConfig {
  mirror: boolean;
  /** The system's usual camera without it. */
  deviceId?: string;
}

const videoInputs = async () =>
  (await navigator.mediaDevices.enumerateDevices()).filter(({ kind }) => kind === 'videoinput');

/** Small pictures of a real camera, mirrored unless somebody says otherwise. Its errors are fit to be shown. */
export class CameraCapturerService extends PixelCapturer<PictureSource> {
  protected readonly logs = {
    alreadyRunning: '[CameraCapturer] 已在运行中',
    started: '✅ [CameraCapturer] 摄像头捕获启动成功',
    failed: '❌ [CameraCapturer] 摄像头捕获启动失败:',
    stopped: '🛑 [CameraCapturer] 摄像头捕获已停止',
    listenerFailed: '[CameraCapturer] 帧数据回调执行失败:',
  };
  private mirror: boolean;
  private deviceId: string | undefined;

  constructor({ mirror = true, deviceId, ...config }: Partial<CameraConfig> = {}) {
    super(config);
    this.mirror = mirror;
    this.deviceId = deviceId;
  }

  /** Asks for the camera once: without that, cameras have no names. */
  static async getAvailableDevices(includeVirtual = false): Promise<MediaDeviceInfo[]> {
    try {
      // Stopped at once, since the stream is needed only for the permission and would keep the
      // camera on.
      stopTracks(await navigator.mediaDevices.getUserMedia({ video: true }));
      const devices = await videoInputs();
      return devices.filter(({ label }) => includeVirtual || !CameraCapturerService.isVirtualCameraDevice(label));
    } catch (error) {
      console.error('[CameraCapturer] 获取设备列表失败:', error);
      // A refused permission therefore looks the same to the caller as having no camera.
      return [];
    }
  }

  /**
   * Names are lowered first, so patterns have to be in lower case: "OBS Virtual Camera" is caught
   * by /obs.virtual/. An empty name matches nothing and passes as real.
   */
  static isVirtualCameraDevice = (label: string) =>
    VIRTUAL_CAMERA_PATTERNS.some((pattern) => pattern.test(label.toLowerCase()));

  getMirror = () => this.mirror;
  setMirror = (mirror: boolean) => void (this.mirror = mirror);

  /**
   * An omitted `mirror` keeps its present value; the rest is left to the base class.
   */
  override updateConfig({ mirror = this.mirror, ...config }: Partial<Omit<CameraConfig, 'deviceId'>>): void {
    this.mirror = mirror;
    super.updateConfig(config);
  }

  async switchDevice(deviceId: string): Promise<void> {
    // Kept also while nothing runs, for the next start. If the restart fails, the error reaches
    // the caller and the new choice stays.
    this.deviceId = deviceId;
    if (!this.isRunning()) return;
    await this.stop();
    await this.start();
  }

  protected async open(show: (frame: PixelFrame) => void): Promise<PictureSource> {
    const { frameRate } = this.config;
    const sampler = new VideoSampler(await this.startCamera(), this.getSampleSize());
    // Not awaited: the timer starts anyway, and `hasPicture` holds frames back until there is one.
    // A failure to play is logged and does not make `open` fail.
    sampler.play().catch((error) => console.error('[CameraCapturer] 视频播放失败:', error));
    const timer = runFrameTimer('camera', frameRate, () => {
      if (sampler.hasPicture()) show(sampler.read(this.mirror));
    });
    return {
      configure: ({ sampleWidth: width, sampleHeight: height, frameRate: rate }) => {
        sampler.resize({ width, height });
        timer.setFrameRate(rate);
      },
      close: () => {
        timer.stop();
        sampler.close();
      },
    };
  }

  private async startCamera(): Promise<MediaStream> {
    await this.refuseVirtualDevices();
    // `exact` makes the request fail when that camera cannot be had, where a mere wish could open
    // a different one.
    const exactly = this.deviceId ? { deviceId: { exact: this.deviceId } } : {};
    const stream = await navigator.mediaDevices.getUserMedia({
      audio: false,
      video: {
        width: { ideal: 1280 },
        height: { ideal: 720 },
        frameRate: { ideal: this.config.frameRate },
        ...exactly,
      },
    });
    const label = stream.getVideoTracks()[0]?.label;
    // The name is undefined only if the stream has no video track; an empty name is let through.
    if (label !== undefined && !CameraCapturerService.isVirtualCameraDevice(label)) {
      console.log(`[CameraCapturer] 摄像头流已获取: ${label}`);
      return stream;
    }
    // Nobody else holds this stream yet, so without this the camera would stay on after the error.
    stopTracks(stream);
    throw new Error(
      label === undefined
        ? '无法获取摄像头视频流'
        : `检测到视频流来自虚拟摄像头或屏幕捕获设备（${label}），请连接真实摄像头后重试`,
    );
  }

  /** Before the first permission nobody has a name; then the opened stream tells. */
  private async refuseVirtualDevices(): Promise<void> {
    const { deviceId } = this;
    const devices = await videoInputs();
    const virtual = devices.filter(({ label }) => CameraCapturerService.isVirtualCameraDevice(label));
    // Also true when there are no cameras at all, 0 of 0; the message then goes without the hint.
    if (devices.length === virtual.length) {
      const hint = virtual.length ? `（检测到 ${virtual.length} 个虚拟摄像头设备，已忽略）` : '';
      throw new Error(`未找到真实摄像头设备，请确认摄像头已正确连接${hint}`);
    }
    const isChosen = (device: MediaDeviceInfo) => device.deviceId === deviceId;
    // Without a chosen device one real camera is enough. A chosen one must be in the list and not
    // among the virtual ones; the error below tells these two cases apart.
    if (!deviceId || devices.some((device) => isChosen(device) && !virtual.includes(device))) return;
    throw new Error(
      virtual.some(isChosen)
        ? `指定的摄像头设备 (${deviceId}) 是虚拟摄像头，请选择真实摄像头`
        : `指定的摄像头设备 (${deviceId}) 不存在或已断开连接`,
    );
  }
}
