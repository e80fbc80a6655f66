import { readStoredLanguage } from './service';
import type { OfferedLanguage } from './types';

const texts: Record<OfferedLanguage, string> = {
  'en-US': 'The system does not let Lumivane open the keyboard. On Linux, allow your user to use HID devices; '
    + 'on macOS, allow Input Monitoring. Then plug the keyboard in again.',
  'es-ES': 'El sistema no permite que Lumivane abra el teclado. En Linux, habilitá a tu usuario para usar dispositivos '
    + 'HID; en macOS, permití Monitoreo de entrada. Después volvé a conectar el teclado.',
};

/** What to do when the system keeps keyboards from this user. */
export const accessHelp = () => texts[readStoredLanguage()];
