/*
 * Holds a handful of texts in all the languages side by side and picks one by its name and the
 * language of the moment. The language is asked for at each call, so a result kept in a constant
 * does not follow a later change of language. The texts go out as they stand here: nothing fills
 * placeholders in them.
 */
import { currentLanguage } from './service';
import type { AppLanguage } from './types';

/**
 * `satisfies` demands a text in every language for each name, yet keeps the names themselves as
 * literal types, so that `ownText` takes no others. The comparisons in tables.test.ts do not reach
 * these texts.
 */
const texts = {
  noAccess: {
    'en-US': 'The system does not let Lumivane open the keyboard. On Linux, allow your user to use HID devices; '
      + 'on macOS, allow Input Monitoring. Then plug the keyboard in again.',
    'es-ES':
      'El sistema no permite que Lumivane abra el teclado. En Linux, habilitá a tu usuario para usar dispositivos '
      + 'HID; en macOS, permití Monitoreo de entrada. Después volvé a conectar el teclado.',
    'zh-CN':
      '系统不允许 Lumivane 打开键盘。在 Linux 上，请允许当前用户使用 HID 设备；在 macOS 上，请允许“输入监控”。然后重新插入键盘。',
  },
  noKeyboard: {
    'en-US': 'No keyboard was found. Plug it in by cable.',
    'es-ES': 'No se encontró ningún teclado. Conectalo con el cable.',
    'zh-CN': '未找到键盘，请用数据线连接。',
  },
  sidebar: { 'en-US': 'Sidebar', 'es-ES': 'Barra lateral', 'zh-CN': '侧边栏' },
  endRecording: {
    'en-US': 'Hold Escape for two seconds to stop recording.',
    'es-ES': 'Mantené presionado Escape dos segundos para detener la grabación.',
    'zh-CN': '按住 Esc 键两秒可停止录制。',
  },
  recordingEnded: { 'en-US': 'Recording stopped.', 'es-ES': 'Grabación detenida.', 'zh-CN': '录制已停止。' },
  notSaved: { 'en-US': 'Not saved yet.', 'es-ES': 'Todavía sin guardar.', 'zh-CN': '尚未保存。' },
  shade: { 'en-US': 'Shade', 'es-ES': 'Tono', 'zh-CN': '明暗' },
  hue: { 'en-US': 'Hue', 'es-ES': 'Matiz', 'zh-CN': '色相' },
  chooseEmptySlot: {
    'en-US': 'Choose the empty slot',
    'es-ES': 'Elegí el espacio vacío',
    'zh-CN': '请选择空槽位',
  },
  moveRow: {
    'en-US': 'Drag, or press Space, the arrow keys and Space again',
    'es-ES': 'Arrastrá, o presioná Espacio, las flechas y otra vez Espacio',
    'zh-CN': '拖动，或依次按空格键、方向键、空格键',
  },
} satisfies Record<string, Record<AppLanguage, string>>;

/** The few texts that the translators' tables lack. */
export const ownText = (name: keyof typeof texts) => texts[name][currentLanguage()];
