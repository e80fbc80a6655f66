/*
 * Builds the palettes from which an action for a key is picked. Short tuples go through
 * `boardItems` or `namedItems`, which number them and wrap their text, and the results are
 * gathered by group in `pressKeyAllkeys`. Only the board keys also get a place on the picker's
 * grid. The list of tabs is separate and depends on the environment in which the program runs.
 */
import type { CodeName } from '@shared/keyboard';
import { isHostEnvironment } from '../lib/environment';

/** A place on the grid of 100 columns and 81 rows on which the key picker stands. */
interface BoardPlace {
  /**
   * Counts from 1. Digit1 at column 5 with 4 columns takes 5 to 8, so Digit2 starts at 9.
   */
  column: number;
  columns: number;
  /**
   * Also from 1: a key at row 16 that is 13 rows high ends at 28, and the next row of keys starts
   * at 29.
   */
  row: number;
  rows: number;
}

/** What a palette offers. */
export interface PaletteItem {
  /** Counts from 1 in each group. */
  key: number;
  /** Only the first text counts: the legend of a board key, else the label when there is no translation. */
  Pointer: readonly string[];
  code: CodeName;
}

export interface BoardKeyItem extends PaletteItem {
  place: BoardPlace;
}

/**
 * `rows` comes last and may be left out, because nearly all keys have the same height.
 */
type BoardEntry = readonly [
  code: CodeName,
  legend: string,
  row: number,
  column: number,
  columns: number,
  rows?: number,
];
type NamedEntry = readonly [code: CodeName, label: string];

/**
 * Takes a height of 13 where an entry names none. `key` is the position in the list plus one, so
 * an entry put in the middle renumbers those after it.
 */
const boardItems = (entries: readonly BoardEntry[]): readonly BoardKeyItem[] =>
  entries.map(([code, legend, row, column, columns, rows = 13], at) => ({
    key: at + 1,
    Pointer: [legend],
    code,
    place: { column, columns, row, rows },
  }));

/**
 * Numbers from 1 again, so a `key` is unique only within its own group.
 */
const namedItems = (entries: readonly NamedEntry[]): readonly PaletteItem[] =>
  entries.map(([code, label], at) => ({ key: at + 1, Pointer: [label], code }));

/**
 * The order here sets `key` but not the position on the board, which comes from the numbers alone:
 * row, column, columns and sometimes rows. The main block fills columns 1 to 60, the navigation
 * keys 67 to 78 and the number pad 85 to 100. Rows 14 and 15 stay empty below the function keys.
 * NumpadAdd is 26 high and covers rows 29 to 54, so NumpadEnter can begin at 55. When a key
 * changes its width, its neighbours have to move too.
 */
const keyBoard = boardItems([
  ['ControlLeft', 'LCtrl', 68, 1, 4],
  ['ShiftLeft', 'LShift', 55, 1, 7],
  ['AltLeft', 'LAlt', 68, 9, 4],
  ['MetaLeft', 'LWin', 68, 5, 4],
  ['ControlRight', 'RCtrl', 68, 57, 4],
  ['ShiftRight', 'RShift', 55, 48, 13],
  ['AltRight', 'RAlt', 68, 45, 4],
  ['MetaRight', 'RWin', 68, 49, 4],
  ['KeyA', 'A', 42, 7, 4],
  ['KeyB', 'B', 55, 24, 4],
  ['KeyC', 'C', 55, 16, 4],
  ['KeyD', 'D', 42, 15, 4],
  ['KeyE', 'E', 29, 14, 4],
  ['KeyF', 'F', 42, 19, 4],
  ['KeyG', 'G', 42, 23, 4],
  ['KeyH', 'H', 42, 27, 4],
  ['KeyI', 'I', 29, 34, 4],
  ['KeyJ', 'J', 42, 31, 4],
  ['KeyK', 'K', 42, 35, 4],
  ['KeyL', 'L', 42, 39, 4],
  ['KeyM', 'M', 55, 32, 4],
  ['KeyN', 'N', 55, 28, 4],
  ['KeyO', 'O', 29, 38, 4],
  ['KeyP', 'P', 29, 42, 4],
  ['KeyQ', 'Q', 29, 6, 4],
  ['KeyR', 'R', 29, 18, 4],
  ['KeyS', 'S', 42, 11, 4],
  ['KeyT', 'T', 29, 22, 4],
  ['KeyU', 'U', 29, 30, 4],
  ['KeyV', 'V', 55, 20, 4],
  ['KeyW', 'W', 29, 10, 4],
  ['KeyX', 'X', 55, 12, 4],
  ['KeyY', 'Y', 29, 26, 4],
  ['KeyZ', 'Z', 55, 8, 4],
  ['Digit1', '1', 16, 5, 4],
  ['Digit2', '2', 16, 9, 4],
  ['Digit3', '3', 16, 13, 4],
  ['Digit4', '4', 16, 17, 4],
  ['Digit5', '5', 16, 21, 4],
  ['Digit6', '6', 16, 25, 4],
  ['Digit7', '7', 16, 29, 4],
  ['Digit8', '8', 16, 33, 4],
  ['Digit9', '9', 16, 37, 4],
  ['Digit0', '0', 16, 41, 4],
  ['Enter', 'Enter', 42, 51, 10],
  ['Escape', 'Esc', 1, 1, 4],
  ['Backspace', 'Backs', 16, 53, 8],
  ['Tab', 'Tab', 29, 1, 5],
  ['Space', 'Space', 68, 13, 32],
  ['Minus', '-', 16, 45, 4],
  ['Equal', '=', 16, 49, 4],
  ['BracketLeft', '[', 29, 46, 4],
  ['BracketRight', ']', 29, 50, 4],
  ['Backslash', '|\\', 29, 54, 7],
  ['Semicolon', ';', 42, 43, 4],
  ['Quote', "'", 42, 47, 4],
  ['Backquote', '`', 16, 1, 4],
  ['Comma', ',', 55, 36, 4],
  ['Period', '.', 55, 40, 4],
  ['Slash', '/', 55, 44, 4],
  ['CapsLock', 'Caps', 42, 1, 6],
  ['F1', 'F1', 1, 8, 4],
  ['F2', 'F2', 1, 12, 4],
  ['F3', 'F3', 1, 16, 4],
  ['F4', 'F4', 1, 20, 4],
  ['F5', 'F5', 1, 27, 4],
  ['F6', 'F6', 1, 31, 4],
  ['F7', 'F7', 1, 35, 4],
  ['F8', 'F8', 1, 39, 4],
  ['F9', 'F9', 1, 45, 4],
  ['F10', 'F10', 1, 49, 4],
  ['F11', 'F11', 1, 53, 4],
  ['F12', 'F12', 1, 57, 4],
  ['PrintScreen', 'Print', 1, 67, 4],
  ['ScrollLock', 'Scroll', 1, 71, 4],
  ['Pause', 'Pause', 1, 75, 4],
  ['Insert', 'Insert', 16, 67, 4],
  ['Home', 'Home', 16, 71, 4],
  ['PageUp', 'PgUp', 16, 75, 4],
  ['Delete', 'Delete', 29, 67, 4],
  ['End', 'End', 29, 71, 4],
  ['PageDown', 'PgDn', 29, 75, 4],
  ['ArrowRight', 'Right', 68, 75, 4],
  ['ArrowLeft', 'Left', 68, 67, 4],
  ['ArrowDown', 'Down', 68, 71, 4],
  ['ArrowUp', 'Up', 55, 71, 4],
  ['NumLock', 'NLock', 16, 85, 4],
  ['NumpadDivide', 'Num/', 16, 89, 4],
  ['NumpadMultiply', 'Num*', 16, 93, 4],
  ['NumpadSubtract', 'Num-', 16, 97, 4],
  ['NumpadAdd', 'Num+', 29, 97, 4, 26],
  ['NumpadEnter', 'NEnt', 55, 97, 4, 26],
  ['Numpad1', 'Num1', 55, 85, 4],
  ['Numpad2', 'Num2', 55, 89, 4],
  ['Numpad3', 'Num3', 55, 93, 4],
  ['Numpad4', 'Num4', 42, 85, 4],
  ['Numpad5', 'Num5', 42, 89, 4],
  ['Numpad6', 'Num6', 42, 93, 4],
  ['Numpad7', 'Num7', 29, 85, 4],
  ['Numpad8', 'Num8', 29, 89, 4],
  ['Numpad9', 'Num9', 29, 93, 4],
  ['Numpad0', 'Num0', 68, 85, 8],
  ['NumpadDecimal', 'Dec', 68, 93, 4],
  ['App', 'App', 68, 53, 4],
]);

/**
 * The codes of this group must all be of the kind `MS_BASIC`; the test of the palettes compares
 * each group with one kind.
 */
const mouse = namedItems([
  ['MS_LEFT', '左键'],
  ['MS_RIGHT', '右键'],
  ['MS_MIDDLE', '中键'],
  ['MS_FORWORD_KEY', '前进'],
  ['MS_BACK_KEY', '后退'],
]);

/**
 * All of the kind `KB_MULTIMEDIA`, the mac entries included. An action listed here may not appear
 * in another palette under a second code name with the same values.
 */
const media = namedItems([
  ['MEDIA', '多媒体'],
  ['PLAY', '播放'],
  ['STOP', '停止'],
  ['PREV', '上一首'],
  ['NEXT', '下一首'],
  ['VOL_ADD', '音量+'],
  ['VOL_DEC', '音量-'],
  ['Mute', '静音'],
  ['WEB', '网页'],
  ['WEB_REFRESH', '网页刷新'],
  ['WEB_STOP', '网页停止'],
  ['WEB_BACK', '网页后退'],
  ['WEB_FORWARD', '网页前进'],
  ['WEB_FAVORITE', '网页收藏'],
  ['SEARCH', '网页查询'],
  ['WEB_COMPUTER', '我的电脑'],
  ['Calc', '计算器'],
  ['MAIL', '邮箱'],
  ['MAC_LIGHT_DOWN', 'mac灯光向下'],
  ['MAC_LIGHT_UP', 'mac灯光向上'],
  ['MAC_CONTROL', 'mac多任务控制'],
  ['MAC_LAUNCHPAD', 'mac启动台'],
]);

const system = namedItems([
  ['POWER', '电源'],
  ['SLEEP', '睡眠'],
  ['WAKE', '唤醒'],
]);

/**
 * These shortcuts are of the kind `FN_COMBO`, each a single entry with a label of its own.
 */
const office = namedItems([
  ['OFFICE_OPEN', '打开'],
  ['OFFICE_NEW', '新建'],
  ['OFFICE_UNDO', '撤销'],
  ['OFFICE_SAVE', '保存'],
  ['OFFICE_COPY', '复制'],
  ['OFFICE_CUT', '剪切'],
  ['OFFICE_PASTE', '粘贴'],
  ['OFFICE_FIND', '查找'],
  ['OFFICE_CHECKED_ALL', '全选'],
  ['OFFICE_DEC', '缩小'],
  ['OFFICE_ADD', '放大'],
]);

/**
 * The order matters: the second value of each code is one modifier bit, and the test expects 1, 2,
 * 4 and so on up to 128, from LCtrl to RWin. A new entry in between would break that sequence.
 */
const compare = namedItems([
  ['OFFICE_LCTRL', 'LCtrl'],
  ['OFFICE_LSHIFT', 'LShift'],
  ['OFFICE_LALT', 'LAlt'],
  ['OFFICE_LWIN', 'LWin'],
  ['OFFICE_RCTRL', 'RCtrl'],
  ['OFFICE_RSHIFT', 'RShift'],
  ['OFFICE_RALT', 'RAlt'],
  ['OFFICE_RWIN', 'RWin'],
]);

/** Everything that can be put on a key. Labels are looked up in this order of groups. */
export const pressKeyAllkeys = { keyBoard, mouse, media, system, office, compare };

/**
 * Kept as constants so that `PressKeyTab` can be derived from the values. The filter below runs
 * once, when the module loads, and drops 'customKeys' outside the host environment.
 */
const tabs = [
  { value: 'boardKeys', label: '键盘按键' },
  { value: 'mousekeys', label: '鼠标按键' },
  { value: 'compareKeys', label: '组合按键' },
  { value: 'hongKeys', label: '宏按键' },
  { value: 'customKeys', label: '自定义按键' },
  { value: 'otherKeys', label: '其他按键' },
] as const;

/**
 * Comes from the unfiltered list, so 'customKeys' stays a valid value of the type even where its
 * tab is not offered.
 */
export type PressKeyTab = (typeof tabs)[number]['value'];

/** The tabs of the palettes. `label` is shown without a translation. */
export const pressKeysTabsList = tabs.filter(({ value }) => isHostEnvironment() || value !== 'customKeys');

/** What a dragged key of the key picker tells the page on which it is dropped. */
export interface BoardSource {
  /**
   * A fixed text, by which TypeScript can tell this shape from others in a union.
   */
  kind: 'boardSource';
  code: CodeName;
  label: string;
  /**
   * The whole item, so the place and size on the board travel with the code.
   */
  item: BoardKeyItem;
  surface: 'boardKey';
}
