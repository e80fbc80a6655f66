import type { TrayMenuItem } from './tray';

interface DialogRecord {
  type: 'open' | 'save' | 'message' | 'error';
  options: unknown;
  answer?: unknown;
}

/** What this machine can't show is kept as data, where a test or a person finds it. */
export const record = {
  tray: null as { toolTip: string; items: TrayMenuItem[] } | null,
  dialogs: [] as DialogRecord[],
  /** Answers for dialogs to come, the next one first. */
  answers: [] as unknown[],
  /** Addresses and files that were handed to other programs. */
  opened: [] as string[],
};
