import type { Resources } from '../shape';

export const settingsPage: Resources['settings'] = {
  title: '设置',
  system: '系统',
  appearance: '外观',
  language: '语言',
  languageDesc: '选择界面语言',
  languageZhCN: '简体中文',
  languageEnUS: 'English',
  languageEsES: 'Español',
  autoLaunch: '开机自启',
  autoLaunchDesc: '系统启动时自动运行本应用',
  appVersion: '应用版本',
  theme: '主题',
  themeDesc: '选择应用的外观',
  themeSystem: '跟随系统',
  themeLight: '浅色',
  themeDark: '深色',
};
