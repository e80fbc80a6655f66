import { loadInterpreter } from './sandbox/interpreter';
import { readPreset } from './sandbox/readPreset';

let turn = loadInterpreter().then(() => postMessage('ready'));

addEventListener('message', ({ data }: MessageEvent<string>) => {
  turn = turn.then(async () => postMessage(await readPreset(data)));
});
