/** Fixed in every language, although the program has another name by now. */
const TOOLTIP = 'Marnock-v3';

const TRAY_LABELS = {
  'zh-CN': {
    showWindow: '显示窗口',
    hideWindow: '隐藏窗口',
    restartApp: '重启应用',
    quit: '退出',
    tooltip: TOOLTIP,
  },
  'en-US': {
    showWindow: 'Show Window',
    hideWindow: 'Hide Window',
    restartApp: 'Restart App',
    quit: 'Quit',
    tooltip: TOOLTIP,
  },
  'es-ES': {
    showWindow: 'Mostrar ventana',
    hideWindow: 'Ocultar ventana',
    restartApp: 'Reiniciar aplicación',
    quit: 'Salir',
    tooltip: TOOLTIP,
  },
};

export type TrayLanguage = keyof typeof TRAY_LABELS;

export const getTrayLabels = (language: TrayLanguage) => TRAY_LABELS[language];

export function resolveTrayLanguage(raw: unknown): TrayLanguage {
  return typeof raw === 'string' && Object.hasOwn(TRAY_LABELS, raw) ? (raw as TrayLanguage) : 'en-US';
}
