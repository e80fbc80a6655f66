import type { BrowserWindow, SourcesOptions } from 'electron';
import { type Send, sendTo } from '../channels';
import { type OverlayOptions, OverlayWindowManager } from './OverlayWindowManager';
import { ScreenCaptureManager } from './ScreenCaptureManager';

const TAG = '[GameRecognitionService]';

/**
 * The groundwork for recognising a game on the screen and drawing over it. It comes and goes with the main window; no
 * channel leads here yet, so it rests.
 */
export class GameRecognitionService {
  readonly screenCapture: ScreenCaptureManager;
  readonly overlayManager = new OverlayWindowManager();
  private isRecognizing = false;
  private recognitionConfig: Record<string, unknown> | null = null;
  private readonly send: Send;

  constructor(readonly mainWindow: BrowserWindow) {
    this.screenCapture = new ScreenCaptureManager(mainWindow);
    this.send = sendTo(mainWindow);
  }

  initializeRecognition(config: Record<string, unknown>): void {
    this.recognitionConfig = config;
    console.log(`${TAG} 初始化识别:`, config);
    this.send('game-recognition:initialize', config);
  }

  startRecognition(): void {
    if (this.isRecognizing) return console.log(`${TAG} 识别已在运行`);
    console.log(`${TAG} 开始识别`);
    // Throws without a source to look at; then nothing is being recognised.
    this.screenCapture.start();
    this.isRecognizing = true;
    this.send('game-recognition:started');
  }

  stopRecognition(): void {
    if (!this.isRecognizing) return console.log(`${TAG} 识别未运行`);
    console.log(`${TAG} 停止识别`);
    this.isRecognizing = false;
    this.screenCapture.stop();
    this.send('game-recognition:stopped');
  }

  isRecognitionRunning = () => this.isRecognizing;
  getRecognitionConfig = () => this.recognitionConfig;

  getSources = (options?: Partial<SourcesOptions>) => this.screenCapture.getSources(options);
  findGameWindow = (windowTitle: string) => this.screenCapture.findGameWindow(windowTitle);
  setTargetSource = (sourceId: string) => this.screenCapture.setTargetSource(sourceId);
  setFrameRate = (fps: number) => this.screenCapture.setFrameRate(fps);
  startCapture = () => this.screenCapture.start();
  stopCapture = () => this.screenCapture.stop();

  createOverlay = (options?: OverlayOptions) => this.overlayManager.createOverlay(options);
  showOverlay = () => this.overlayManager.show();
  hideOverlay = () => this.overlayManager.hide();
  closeOverlay = () => this.overlayManager.close();

  sendGameState(state: Record<string, unknown>): void {
    this.overlayManager.sendData('game-recognition:state-update', state);
    this.send('game-recognition:state-update', state);
  }

  dispose(): void {
    this.screenCapture.dispose();
    this.overlayManager.dispose();
  }
}
