const TRAY_LABELS = {
  'zh-CN': {
    showWindow: '显示窗口',
    hideWindow: '隐藏窗口',
    restartApp: '重启应用',
    quit: '退出',
    tooltip: 'Marnock-v3',
  },
  'en-US': {
    showWindow: 'Show Window',
    hideWindow: 'Hide Window',
    restartApp: 'Restart App',
    quit: 'Quit',
    tooltip: 'Marnock-v3',
  },
  'es-ES': {
    showWindow: 'Mostrar ventana',
    hideWindow: 'Ocultar ventana',
    restartApp: 'Reiniciar aplicación',
    quit: 'Salir',
    tooltip: 'Marnock-v3',
  },
};

export type TrayLanguage = keyof typeof TRAY_LABELS;

export const getTrayLabels = (language: TrayLanguage) => TRAY_LABELS[language];

export function resolveTrayLanguage(raw: unknown): TrayLanguage {
  return typeof raw === 'string' && Object.hasOwn(TRAY_LABELS, raw) ? (raw as TrayLanguage) : 'en-US';
}
