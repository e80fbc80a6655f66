import { type Level, messageText } from './format';
import type { LogFile } from './LogFile';

const levels = { log: 'info', info: 'info', warn: 'warn', error: 'error', debug: 'debug' } as const;

/** From here on every console message of the host reaches the log file too. */
export function routeConsole(file: LogFile): void {
  for (const [method, level] of Object.entries(levels) as [keyof typeof levels, Level][]) {
    const print = console[method].bind(console);
    console[method] = (...parts: unknown[]) => {
      const text = messageText(parts);
      print('%s', `[${level}] ${text}`);
      file.write(level, text);
    };
  }
  process.on('uncaughtExceptionMonitor', (error) => file.write('error', messageText(['Uncaught:', error])));
  // Whoever read the output may have gone (a closed terminal, a pipe that ended).
  process.stdout.on('error', () => {});
  process.stderr.on('error', () => {});
}
