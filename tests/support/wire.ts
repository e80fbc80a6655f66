import type { LogEntry } from '../keyboard';

const COMMANDS = 0xff87;

/** Every request that went to the keyboard, in hex, its report id first. */
export const requests = (log: readonly LogEntry[]) =>
  log.filter(({ from, page }) => from === 'host' && page === COMMANDS).map(({ hex }) => hex);

/** The areas in the order in which they were asked for; the parts of one area count once. */
export const areas = (log: readonly LogEntry[]) =>
  requests(log).map((hex) => hex.slice(2, 4)).filter((command, at, all) => command !== all[at - 1]).join(' ');
