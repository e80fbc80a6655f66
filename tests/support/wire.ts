import type { LogEntry } from '../keyboard';

const COMMANDS = 0xff87;
const commandOf = (hex: string) => hex.slice(2, 4);

/** Every request that went to the keyboard, in hex, its report id first; or those whose command fits `only`. */
export const requests = (log: readonly LogEntry[], only = /./) =>
  log.filter(({ from, page }) => from === 'host' && page === COMMANDS).map(({ hex }) => hex)
    .filter((hex) => only.test(commandOf(hex)));

/** The areas in the order in which they were asked for; the parts of one area count once. */
export const areas = (log: readonly LogEntry[]) =>
  requests(log).map(commandOf).filter((command, at, all) => command !== all[at - 1]).join(' ');
