import { type ExternalToast, toast } from 'sonner';
import type { TextKey } from './keys';
import { hasText, translate } from './service';

type Kind = 'success' | 'error' | 'info' | 'warning';
type Values = Record<string, string | number>;

/** A text that has no translation, such as a server's own, is shown as it is. */
const textOf = (key: string, values?: Values) => (hasText(key) ? translate(key as TextKey, values) : key);

/** When each failure that may still stand there came, by its id. */
const failures = new Map<string | number, number>();

/** An equal message takes the place of the one that stands there, and its time begins anew. */
function raw(kind: Kind, message: string, opts?: ExternalToast): void {
  const id = opts?.id ?? message;
  if (kind === 'error') failures.set(id, performance.now());
  toast[kind](message, { description: undefined, duration: undefined, ...opts, id });
}

const show = (kind: Kind) => (key: TextKey, params?: Values, opts?: ExternalToast) =>
  raw(kind, textOf(key, params), opts);

/** Of successes of one sort only the last is news, whatever it names. */
const showSuccess = (key: TextKey, params?: Values, opts?: ExternalToast) =>
  raw('success', textOf(key, params), { id: key, ...opts });

/** The one way to show a short message. */
export const appToast = {
  success: showSuccess,
  error: show('error'),
  info: show('info'),
  warning: show('warning'),
  /** For texts that come translated or from elsewhere. */
  raw,
  /** A warning that stays until the returned function is called. */
  lasting(key: TextKey) {
    const id = toast.warning(translate(key), { duration: Infinity, dismissible: false });
    return () => void toast.dismiss(id);
  },
};

/** In milliseconds: nobody acts on a message sooner. */
const READING_TIME = 500;

/**
 * For whatever the user tries next: the failures that they have read by now. The returned function takes them away, so
 * that none of them outlives the success.
 */
export function readFailures(): () => void {
  const read = [...failures].filter(([, at]) => performance.now() - at > READING_TIME);
  return () => {
    for (const [id, at] of read) {
      if (failures.get(id) !== at) continue;
      failures.delete(id);
      toast.dismiss(id);
    }
  };
}
