import { CANVAS2D_PRESETS } from '@/pages/lightSync/data/imperativePresets';
import type { PresetReply, PresetRequest } from './messages';
import { textOf } from './presetError';
import { PresetPlayer } from './presetPlayer';

const post = (reply: PresetReply, transfer: Transferable[] = []) => postMessage(reply, { transfer });

/** Only a stranger's preset needs the interpreter. */
const open = async (code: string, canvas: OffscreenCanvas, onStage?: boolean) =>
  (await import('./sandbox/openPreset')).openPreset(code, canvas, onStage);

const player = new PresetPlayer(CANVAS2D_PRESETS, open, post);
let turn = Promise.resolve();

addEventListener('message', ({ data }: MessageEvent<PresetRequest>) => {
  turn = turn.then(() => player.take(data)).catch((error) => post({ type: 'error', message: textOf(error) }));
});
