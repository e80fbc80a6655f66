import { audioReactiveService, screenCapturerService } from '@/apis/capture';
import { STAGE_SIZE } from '@/components/stage';
import { type AudioInput, isForeignCode, type ParamValue, type PresetParam, type PresetParams } from '@/data/presets';
import { appToast } from '@/locales/appToast';
import { type TextKey, translate } from '@/locales';
import { CANVAS2D_PRESETS } from '@/pages/lightSync/data/imperativePresets';
import { userPreferenceService } from '@/store/preview';
import {
  isLate,
  leftOut,
  openPresetWorker,
  playOnStage,
  type PresetFrame,
  type PresetRequest,
  type PresetWorker,
} from '@/workers/presets';
import { runTimer, unlessBehind } from '@/workers/timers';
import { messageOf } from '@shared/messageOf';
import { boundedShapes } from './boundedShapes';
import { cameraAmbience } from './cameraAmbience';
import { syncImperativeSceneToMainProcess } from './hostScene';
import { LentCaptures } from './LentCaptures';
import type { PreviewStage } from './PreviewStage';
import { noteEnded, notePlaying } from './playingMark';
import type { PlayablePreset, PreviewStore, Scope } from './state';

/** The worker plays these from their files; it draws nothing for "laser-rain". */
const CANVAS2D_PRESET_IDS: ReadonlySet<string> = new Set([...CANVAS2D_PRESETS.keys(), 'laser-rain']);

/** The one preset of the program that needs the stage. */
const CAMERA = 'camera-ambience';

/** In ms. */
const FRAME = 16;
const FORWARD_EVERY = 50;

/** The message stands there for as long as the preset plays. */
const FAILED = '预设出错';

type Road = 'by-id' | 'by-code' | 'with-stage' | 'here';

/** Where a preset runs. A stranger's code never gets near the stage and the captures that come with it. */
function roadOf({ id, _sourceCode, canvas2d, isFromNet }: PlayablePreset, scope: Scope): Road | null {
  if (CANVAS2D_PRESET_IDS.has(id)) return 'by-id';
  if (scope === 'network' || isFromNet || isForeignCode(_sourceCode ?? '')) return _sourceCode ? 'by-code' : null;
  if (id === CAMERA) return 'here';
  if (canvas2d) return _sourceCode ? 'by-code' : 'by-id';
  return _sourceCode ? 'with-stage' : 'here';
}

function audioInput(): AudioInput | undefined {
  const data = audioReactiveService.getLatestData();
  if (!data) return undefined;
  const { bass, mid, treble, average, spectrum } = data;
  return { frequencyData: Uint8Array.from(spectrum), bass, mid, treble, average, binCount: spectrum.length };
}

/** Whoever edits a preset may give a parameter another meaning: what was chosen for the old one counts no more. */
function isChoiceOf({ type, default: byDefault, min, max, options }: PresetParam, value?: ParamValue): boolean {
  if (type === 'select') return options?.some((option) => option.value === value) ?? false;
  return typeof value === typeof byDefault && !(Number(value) < min! || Number(value) > max!);
}

/** Who edits a preset may give it other defaults: they count for all that its user has not chosen. */
export const chosenOf = ({ params }: PlayablePreset, values: PresetParams): PresetParams =>
  Object.fromEntries(
    params.flatMap(({ key, default: byDefault }) => values[key] === byDefault ? [] : [[key, values[key]]]),
  );

/** What a preset leaves behind, in the order in which it came. */
type Ending = () => void;

/** Plays presets: in a worker of their own, or here when they are part of the program and need the stage. */
export class PresetPlayer {
  /** The newest picture of a preset that draws nothing else. */
  workerFrame: PresetFrame | null = null;
  captures: Pick<LentCaptures, 'setResting'> | undefined;
  private worker: PresetWorker | null = null;
  private render: (() => void) | null = null;
  private needsScreen = false;
  private endings: Ending[] = [];
  private stopLoop: Ending | undefined;
  private lastError = '';
  /** And its user knows. */
  private hasFailed = false;

  constructor(private readonly store: PreviewStore, private readonly stage: PreviewStage) {}

  /** Whether it plays now. A material has to be cleared first. */
  loadHybridPreset = (preset: PlayablePreset, params: PresetParams, scope: Scope): boolean => {
    if (preset.mode !== 'imperative') {
      console.log(`[Preview] 不支持的预设模式: ${preset.name}`);
      return false;
    }
    const isLoaded = this.loadImperativePreset(preset, params, scope);
    if (isLoaded) this.startImperativePresetLoop();
    return isLoaded;
  };

  loadImperativePreset = (preset: PlayablePreset, given: PresetParams, scope: Scope): boolean => {
    this.unloadImperativePreset();
    this.hasFailed = false;
    const params = { ...given };
    for (const param of preset.params) if (!isChoiceOf(param, given[param.key])) params[param.key] = param.default;
    const road = roadOf(preset, scope);
    if (!road || !this.open(road, preset, params)) return false;
    this.store.setState({ currentPreset: preset, presetParams: params, hasMusicElements: true });
    console.log(`[Preview] 预设已加载: ${preset.name}`);
    userPreferenceService.saveLastPreset(preset.id, chosenOf(preset, params))
      .catch((error) => console.error('[Preview] 保存预设偏好失败:', error));
    return true;
  };

  startImperativePresetLoop = (): Ending => {
    this.stopImperativePresetLoop();
    const { worker, render } = this;
    if (worker) this.stopLoop = this.runWorker(worker);
    else if (render) this.stopLoop = runTimer('imperative-preset', FRAME, unlessBehind(render));
    return this.stopImperativePresetLoop;
  };

  stopImperativePresetLoop = (): void => {
    this.stopLoop?.();
    this.stopLoop = undefined;
  };

  unloadImperativePreset = (): void => {
    this.stopImperativePresetLoop();
    const { currentPreset } = this.store.getState();
    // Also one that is still being opened.
    if (currentPreset?.requires?.screen) void screenCapturerService.stop();
    this.endAll();
    this.captures = undefined;
    this.worker = null;
    this.render = null;
    this.workerFrame = null;
    this.stage.clearOverlay();
    appToast.dismiss(FAILED);
    if (!currentPreset) return;
    this.store.setState({ currentPreset: null, presetParams: {}, hasMusicElements: false });
    console.log('[Preview] 命令式预设已卸载');
  };

  updatePresetParams = (changes: PresetParams): void => {
    const { currentPreset, presetParams } = this.store.getState();
    const params = { ...presetParams, ...changes };
    this.store.setState({ presetParams: params });
    this.worker?.post({ type: 'update-params', params: changes });
    window.lightEngine?.updateParams(changes);
    if (!currentPreset) return;
    const { saveLastPreset, savePresetParams } = userPreferenceService;
    const chosen = chosenOf(currentPreset, params);
    Promise.all([saveLastPreset(currentPreset.id, chosen), savePresetParams(currentPreset.id, chosen)])
      .catch((error) => console.error('[Preview] 保存预设参数失败:', error));
  };

  private open(road: Road, preset: PlayablePreset, params: PresetParams): boolean {
    // What was not made for the worker takes its frames from the captures that it starts.
    this.needsScreen = (road === 'by-id' || preset.canvas2d === true) && Boolean(preset.requires?.screen);
    if (road === 'here') return this.openHere(preset, params);
    const common = { params, ...STAGE_SIZE };
    const { id, _sourceCode: code = '' } = preset;
    if (road !== 'by-id') {
      notePlaying(id);
      this.endings.push(noteEnded);
    }
    if (road === 'by-id') this.openWorker({ type: 'load-preset', presetId: id, ...common });
    else if (road === 'by-code') this.openWorker({ type: 'load-custom-preset', code, ...common });
    else this.openWorkerWithStage({ type: 'load-custom-preset', code, onStage: true, ...common });
    void syncImperativeSceneToMainProcess(id, params);
    return true;
  }

  private openHere(preset: PlayablePreset, params: PresetParams): boolean {
    const { kit } = this.stage;
    if (!kit || preset.id !== CAMERA) {
      console.error(kit ? `[Preview] 预设没有代码: ${preset.name}` : '[Preview] 画布未初始化，无法加载预设');
      return false;
    }
    const state = this.attempt(`预设加载失败: ${preset.name}`, () => cameraAmbience.setup(kit, params));
    if (!state) return false;
    this.captures = cameraAmbience;
    this.endings.push(() => this.attempt('预设清理失败:', () => cameraAmbience.cleanup(state)));
    this.render = () =>
      this.attempt('命令式预设渲染出错:', () => cameraAmbience.render(state, this.store.getState().presetParams));
    return true;
  }

  private openWorker(load: PresetRequest, applyChanges?: (changes: string) => void): PresetWorker {
    const worker = openPresetWorker({
      frame: (frame) => {
        if (!applyChanges) this.workerFrame = frame;
        this.stage.overlay?.putImageData(new ImageData(frame.data, frame.width, frame.height), 0, 0);
      },
      stage: applyChanges,
      error: (message) => this.tell(message),
      refused: (message) => this.giveUp('预设无法播放', message),
      hung: (limit) => this.stop('预设没有响应，已停止', limit),
    });
    worker.post(load);
    this.worker = worker;
    this.endings.push(applyChanges ? worker.leave : worker.close);
    return worker;
  }

  /** Its shapes and captures are here, and end here. */
  private openWorkerWithStage(load: PresetRequest): void {
    const { kit } = this.stage;
    if (!kit) return void this.openWorker(load);
    const tookTooLong = (limit?: string) => this.stop('预设占用过多时间，已停止', limit);
    const leaveOut = (what: string) => this.tell(leftOut(what));
    const stage = boundedShapes(kit, tookTooLong, leaveOut);
    const shapes = playOnStage({
      ...stage,
      leaveOut,
      call: (...asked) => void captures.call(...asked),
      toast: (kind, text, isReady, values, description) =>
        isReady
          ? appToast.raw(kind, text, { description })
          : appToast[kind](text as TextKey, values, { description }),
    });
    const worker = this.openWorker(load, async (changes) => {
      if (await shapes.apply(changes)) worker.post({ type: 'update-stage' });
      else tookTooLong();
    });
    const captures = new LentCaptures(worker.post);
    this.captures = captures;
    this.endings.push(stage.end, () => shapes.clear(), () => captures.end());
  }

  /** Sound and screen reach it a few times a second; one that uses the stage hears with each frame. */
  private runWorker(worker: PresetWorker): Ending {
    const { needsScreen } = this;
    if (needsScreen && !screenCapturerService.isRunning()) {
      screenCapturerService.start().catch((error) => console.error('[Preview] 屏幕捕获启动失败:', error));
    }
    worker.post({ type: 'start', interval: FRAME });
    const stopForwarding = runTimer('imperative-preset', this.captures ? FRAME : FORWARD_EVERY, () => {
      worker.post({ type: 'update-audio', audio: audioInput() });
      const screenFrame = needsScreen ? screenCapturerService.getLatestFrame() : null;
      if (screenFrame) worker.post({ type: 'update-screen', screenFrame });
    });
    return () => {
      stopForwarding();
      worker.post({ type: 'stop' });
    };
  }

  /** For a preset that runs here: its failure is logged, and ends nothing else. */
  private attempt<T>(failure: string, step: () => T): T | undefined {
    try {
      return step();
    } catch (error) {
      this.report(messageOf(error), `[Preview] ${failure}`);
      return undefined;
    }
  }

  private stop(reason: string, limit?: string): void {
    this.giveUp(limit ? '预设超出限制，已停止' : reason, limit);
  }

  /** Its shapes and captures go as well, and nothing is drawn for it any more. */
  private giveUp(reason: string, trouble?: string): void {
    this.report(trouble ? `${reason}: ${trouble}` : reason);
    appToast.raw('error', reason, { description: trouble });
    this.unloadImperativePreset();
  }

  /** The first failure is told in its own words: whoever wrote the code can use them. */
  private tell(trouble: string): void {
    this.report(trouble);
    if (this.hasFailed || isLate(trouble)) return;
    this.hasFailed = true;
    const cancel = { label: translate('common.close'), onClick: () => {} };
    appToast.raw('error', FAILED, { description: trouble, duration: Infinity, cancel });
  }

  private endAll(): void {
    for (const end of this.endings.splice(0).reverse()) end();
  }

  /** A preset that fails does so with every frame. */
  private report(message: string, about = '[PresetWorker]'): void {
    if (message !== this.lastError) console.error(about, message);
    this.lastError = message;
  }
}
