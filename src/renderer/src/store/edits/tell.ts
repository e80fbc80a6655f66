import { SessionEnded } from '@/apis/service';
import type { TextKey } from '@/locales';
import { appToast, readFailures } from '@/locales/appToast';

/** A text to show, with what fills its gaps. */
export interface Message {
  text: TextKey;
  values?: Record<string, string | number>;
}

/** The user can't have this, and `text` says why. */
export class Refusal extends Error implements Message {
  override name = 'Refusal';
  constructor(readonly text: TextKey, readonly values?: Message['values']) {
    super(text);
  }
}

export function refuse(text: TextKey | undefined) {
  if (text) throw new Refusal(text);
}

export interface Telling {
  /** How the line in the log begins when it failed. */
  log: string;
  /** What the user reads then, unless the error is a `Refusal`, which has a text of its own. */
  failure?: TextKey;
  /** For controls that go back by themselves: a failure is only logged. */
  isQuiet?: boolean;
  success?: Message;
}

function tellFailure(error: unknown, { log, failure = 'toast.writeDeviceFailed', isQuiet }: Telling) {
  if (error instanceof Refusal) return appToast.error(error.text, error.values);
  console.error(log, error);
  // Whoever began it has signed out, and somebody else may sit here.
  if (isQuiet || error instanceof SessionEnded) return;
  appToast.error(failure);
}

/** Tells the user how something that they did went, above all a change of the keyboard. True when it was done. */
export async function tell(act: Promise<unknown>, telling: Telling): Promise<boolean> {
  const endOlderFailures = readFailures();
  try {
    await act;
  } catch (error) {
    tellFailure(error, telling);
    return false;
  }
  endOlderFailures();
  const { success } = telling;
  if (success) appToast.success(success.text, success.values);
  return true;
}
