/*
 * Plays presets in a worker: one `WorkerPlayer` takes all messages, and failures go back as
 * `error` replies.
 */
import { CANVAS2D_PRESETS } from '@/pages/lightSync/data/imperativePresets';
import { serve } from '../scope';
import type { PresetReply, PresetRequest } from './messages';
import { textOf } from './presetError';
import { WorkerPlayer } from './workerPlayer';

/** Only a stranger's preset needs the interpreter. */
const open = async (code: string, canvas: OffscreenCanvas, onStage?: boolean) =>
  (await import('./sandbox/openPreset')).openPreset(code, canvas, onStage);

serve<PresetRequest, PresetReply>((post) => {
  const player = new WorkerPlayer(CANVAS2D_PRESETS, open, post);
  let turn = Promise.resolve();
  return (message) => {
    // A message waits until the one before is done, even a slow load. The catch keeps one failure
    // from blocking all later messages.
    turn = turn.then(() => player.take(message)).catch((error) => post({ type: 'error', message: textOf(error) }));
  };
});
