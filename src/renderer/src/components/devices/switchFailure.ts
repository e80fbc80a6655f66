import type { TextKey } from '@/locales';
import { appToast } from '@/locales/appToast';
import { ownText } from '@/locales/ownTexts';
import { DongleKeyboardNotConnectedError } from '@/store/session';
import { HID_ACCESS_DENIED } from '@shared/channels';

/** The system keeps the device from this user, which is a thing to be put right and no choice of theirs. */
export const isAccessDenied = (error: unknown) => String(error).includes(HID_ACCESS_DENIED);

/** Says that a keyboard could not be opened and, where the person can do something about it, what. */
export function showConnectFailure(error: unknown, { isNoneThere = false } = {}) {
  const help = isAccessDenied(error)
    ? { description: ownText('noAccess'), duration: 15_000 }
    : isNoneThere
    ? { description: ownText('noKeyboard') }
    : undefined;
  appToast.error('toast.deviceSwitchFailed', undefined, help);
}

/** `offline` tells that the keyboard of a receiver sleeps. */
export function showSwitchFailure(error: unknown, offline: TextKey, logged: string) {
  if (error instanceof DongleKeyboardNotConnectedError) return appToast.error(offline);
  console.error(logged, error);
  showConnectFailure(error);
}
