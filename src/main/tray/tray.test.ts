import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { state } from '../state';
import { createTray, setTrayLanguage } from './tray';

interface Item {
  label?: string;
  type?: string;
  click?(): void;
}

const { app, shown } = vi.hoisted(() => ({
  app: { getAppPath: () => '/app', relaunch: vi.fn(), quit: vi.fn() },
  shown: { menu: [] as Item[], tip: '' },
}));
vi.mock('electron', () => ({
  app,
  nativeImage: { createFromPath: () => ({ resize: () => ({}) }) },
  Menu: { buildFromTemplate: (items: Item[]) => items },
  Tray: class extends EventEmitter {
    setToolTip(tip: string) {
      shown.tip = tip;
    }
    setContextMenu(menu: Item[]) {
      shown.menu = menu;
    }
  },
}));

const labels = () => shown.menu.map(({ label, type }) => label ?? type);
const click = (text: string) => shown.menu.find(({ label }) => label === text)!.click!();

test('the menu follows the language, also one told before the icon stood', () => {
  setTrayLanguage('es-ES');
  createTray();
  expect(labels()).toEqual(
    ['Mostrar ventana', 'Ocultar ventana', 'separator', 'Reiniciar aplicación', 'separator', 'Salir'],
  );
  setTrayLanguage('zh-CN');
  expect(labels()[0]).toBe('显示窗口');
  for (const unknown of ['de-DE', undefined, 'toString']) {
    setTrayLanguage(unknown);
    expect(labels().at(-1)).toBe('Quit');
  }
});

test('the menu works with a hidden window, and with none', () => {
  const calls: string[] = [];
  let closed = () => {};
  const note = (name: string) => () => {
    calls.push(name);
  };
  state.mainWindow = {
    once: (_event: 'closed', act: () => void) => void (closed = act),
    isDestroyed: () => false,
    isMinimized: () => true,
    ...Object.fromEntries(['restore', 'show', 'focus', 'hide'].map((name) => [name, note(name)])),
    close: () => calls.push('close') && closed(),
  } as never;
  app.quit.mockImplementation(note('quit'));
  app.relaunch.mockImplementation(note('relaunch'));

  for (const label of ['Show Window', 'Hide Window', 'Restart App', 'Quit']) click(label);
  expect(calls.splice(0)).toEqual(['restore', 'show', 'focus', 'hide', 'close', 'relaunch', 'quit', 'close', 'quit']);
  state.mainWindow = null;
  for (const label of ['Show Window', 'Hide Window', 'Quit']) click(label);
  expect(calls).toEqual(['quit']);
});
