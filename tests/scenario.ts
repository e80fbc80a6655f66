import { expect, test } from 'vitest';
import { type AppOptions, startApp, type TestApp } from './harness';

/** One test with a program of its own. In the end no keyboard and no page may have anything to complain of. */
export function scenario(
  name: string,
  options: AppOptions,
  play: (app: TestApp) => Promise<void>,
  timeout?: number,
): void {
  test(name, async () => {
    const app = await startApp(options);
    try {
      await play(app);
      expect(await app.violations()).toEqual([]);
    } finally {
      await app.stop();
    }
  }, timeout);
}
