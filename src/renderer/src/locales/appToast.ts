import { type ExternalToast, toast } from 'sonner';
import type { TextKey } from './keys';
import { hasText, translate } from './service';

type Kind = 'success' | 'error' | 'info' | 'warning';
type Values = Record<string, string | number>;

/** A text that has no translation, such as a server's own, is shown as it is. */
const textOf = (key: string, values?: Values) => (hasText(key) ? translate(key as TextKey, values) : key);

const show = (kind: Kind) => (key: TextKey, params?: Values, opts?: ExternalToast) =>
  void toast[kind](textOf(key, params), opts);

/** The one way to show a short message. */
export const appToast = {
  success: show('success'),
  error: show('error'),
  info: show('info'),
  warning: show('warning'),
  /** For texts that come translated or from elsewhere. */
  raw: (type: Kind, message: string, opts?: ExternalToast) => void toast[type](message, opts),
  /** A warning that stays until the returned function is called. */
  lasting(key: TextKey) {
    const id = toast.warning(translate(key), { duration: Infinity, dismissible: false });
    return () => void toast.dismiss(id);
  },
};
