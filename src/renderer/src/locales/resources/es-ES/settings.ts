/*
 * Spanish texts for the settings page.
 */
import type { Resources } from '../shape';

/**
 * The languages are named each in its own tongue, so that users find theirs whatever is set;
 * SAME_EVERYWHERE in tables.test.ts exempts these three names.
 */
export const settingsPage: Resources['settings'] = {
  title: 'Ajustes',
  system: 'Sistema',
  appearance: 'Apariencia',
  language: 'Idioma',
  languageDesc: 'Elegí el idioma de la interfaz',
  languageZhCN: '简体中文',
  languageEnUS: 'English',
  languageEsES: 'Español',
  autoLaunch: 'Iniciar con el sistema',
  autoLaunchDesc: 'Abrir la aplicación automáticamente cuando arranca el sistema',
  appVersion: 'Versión',
  theme: 'Tema',
  themeDesc: 'Elegí el aspecto de la aplicación',
  themeSystem: 'Sistema',
  themeLight: 'Claro',
  themeDark: 'Oscuro',
};
