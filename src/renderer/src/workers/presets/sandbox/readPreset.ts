import { PresetError, textOf } from '../presetError';
import { presetInfoOf } from '../presetInfo';
import describe from './describe.js?raw';
import { Interpreter, loadInterpreter, using } from './interpreter';
import { limits } from './limits';

/** The name of the error says nothing to a reader, its line does: what lacks its end ends with the last one. */
const messageOf = (lines: number) => `(thrown) => {
    if (!(thrown instanceof Error)) return String(thrown);
    const line = Math.min(thrown.lineNumber, ${lines});
    return thrown.message + (line ? '（第 ' + line + ' 行）' : '');
  }`;

/** What a preset's code says of itself, or why it says nothing. The code runs, in a context of its own. */
export async function readPreset(code: string) {
  const interpreter = new Interpreter(await loadInterpreter());
  try {
    const told = interpreter.withinSteps(limits.stepsToRead, () => {
      interpreter.describeWith(interpreter.evaluate(messageOf(code.split('\n').length), 'message.js'));
      const tell = interpreter.evaluate(describe, 'describe.js');
      return using(
        tell,
        () =>
          using(
            interpreter.evaluate(`(${code}\n)`, 'preset.js'),
            (value) => using(interpreter.call(tell, value), (json) => interpreter.textOf(json, limits.texts)),
          ),
      );
    });
    return presetInfoOf(JSON.parse(told || 'null'), code);
  } catch (error) {
    return `语法错误：${error instanceof PresetError ? error.message : textOf(error)}`;
  } finally {
    interpreter.dispose();
  }
}
