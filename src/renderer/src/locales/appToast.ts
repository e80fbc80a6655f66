import { type ExternalToast, toast } from 'sonner';
import type { TextKey } from './keys';
import { hasText, translate } from './service';

type Kind = 'success' | 'error' | 'info' | 'warning';
type Values = Record<string, string | number>;

/** A text that has no translation, such as a server's own, is shown as it is. No name of a value is an option of the library. */
const textOf = (key: string, values?: Values) =>
  hasText(key) ? translate(key as TextKey, { replace: values, count: values?.count }) : key;

/** A message on the screen, by its name: its own or the one that its caller gave. */
interface Standing {
  /** What the screen knows it by. One that is just leaving would take another one of its name along. */
  id: string;
  times: number;
  failedAt?: number;
}
const standing = new Map<string | number, Standing>();
let count = 0;

/** The same text once more changes nothing on the page, so nobody would hear of it: every other time it ends in this. */
const UNSEEN = '\u00a0';

/** An equal message takes the place of the one that stands there, and its time begins anew. */
function raw(kind: Kind, message: string, opts?: ExternalToast): void {
  const name = opts?.id ?? message;
  const shown = standing.get(name) ?? { id: `message-${count++}`, times: 0 };
  const end = () => standing.get(name) === shown && standing.delete(name);
  standing.set(name, shown);
  // One that stands until something has happened does not go before.
  shown.failedAt = kind === 'error' && opts?.duration !== Infinity ? performance.now() : undefined;
  toast[kind](shown.times++ % 2 ? message + UNSEEN : message, {
    description: undefined,
    duration: undefined,
    ...opts,
    id: shown.id,
    onAutoClose: end,
    onDismiss: end,
  });
}

function dismiss(name: string | number): void {
  const shown = standing.get(name);
  standing.delete(name);
  if (shown) toast.dismiss(shown.id);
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
  /** Takes away the message that was given this `id`. */
  dismiss,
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
  const read = [...standing].filter(([, { failedAt = Infinity }]) => performance.now() - failedAt > READING_TIME)
    .map(([name, { failedAt }]) => [name, failedAt] as const);
  return () => {
    for (const [name, failedAt] of read) if (standing.get(name)?.failedAt === failedAt) dismiss(name);
  };
}
