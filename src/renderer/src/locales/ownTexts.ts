import { currentLanguage } from './service';
import type { OfferedLanguage } from './types';

const texts = {
  noAccess: {
    'en-US': 'The system does not let Lumivane open the keyboard. On Linux, allow your user to use HID devices; '
      + 'on macOS, allow Input Monitoring. Then plug the keyboard in again.',
    'es-ES':
      'El sistema no permite que Lumivane abra el teclado. En Linux, habilitá a tu usuario para usar dispositivos '
      + 'HID; en macOS, permití Monitoreo de entrada. Después volvé a conectar el teclado.',
  },
  noKeyboard: {
    'en-US': 'No keyboard was found. Plug it in by cable.',
    'es-ES': 'No se encontró ningún teclado. Conectalo con el cable.',
  },
  sidebar: { 'en-US': 'Sidebar', 'es-ES': 'Barra lateral' },
} satisfies Record<string, Record<OfferedLanguage, string>>;

/** The few texts that the translators' tables lack. */
export const ownText = (name: keyof typeof texts) => texts[name][currentLanguage()];
