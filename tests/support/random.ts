import { writeFileSync } from 'node:fs';
import { onTestFailed } from 'vitest';
import type { VirtualKeyboard } from '../../stand-ins/keyboard';

/** Gives whole numbers from 0 to below a limit: the same ones again for the same seed. */
export function randomFrom(seed: number) {
  let state = seed;
  return (below: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

const now = () => Math.round(performance.now());

/**
 * A red round is hard to meet again. So it leaves a file: the last acts, noted by what this returns, and what went to the
 * keyboards and came back, all by the same clock.
 */
export function leaveTrace(name: string, keyboards: () => readonly VirtualKeyboard[]): (act: string) => void {
  let acts: { ms: number; act: string }[] = [];
  onTestFailed(() => {
    const lines = [
      ...acts,
      ...keyboards().flatMap(({ wire }, keyboard) => wire.log().map((one) => ({ keyboard, ...one }))),
    ];
    writeFileSync(`${name}.log`, lines.sort((a, b) => a.ms - b.ms).map((line) => `${JSON.stringify(line)}\n`).join(''));
  });
  return (act) => void (acts = [...acts.slice(-999), { ms: now(), act }]);
}
