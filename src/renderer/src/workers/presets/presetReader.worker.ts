/*
 * Posts "ready" once the interpreter is loaded, then reads the codes in turn and posts what each
 * gives.
 */
import type { PresetInfo } from '@/data/presets';
import { serve } from '../scope';
import { loadInterpreter } from './sandbox/interpreter';
import { readPreset } from './sandbox/readPreset';

serve<string, PresetInfo | string>((post) => {
  let turn = loadInterpreter().then(() => post('ready'));
  return (code) => {
    turn = turn.then(async () => post(await readPreset(code)));
  };
});
