import { AREA } from './areas';

/** What a keyboard announces by itself, with the number of each. */
const SYNC_TYPES = { settings: 1, reset: 2, customLight: 3, travel: 4, profile: 5, voltage: 6 } as const;
export type SyncReport = keyof typeof SYNC_TYPES;

/** The report that tells of a change in an area; most areas have none. */
export const reportOfArea = (area: number): SyncReport | undefined =>
  (Object.keys(SYNC_TYPES) as SyncReport[]).find((name) => name !== 'reset' && AREA[name] === area);

export function syncReport(name: SyncReport, size: number): Uint8Array {
  const report = new Uint8Array(size);
  report.set([7, SYNC_TYPES[name], 0x10]);
  return report;
}
