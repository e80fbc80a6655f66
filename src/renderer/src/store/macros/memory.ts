import type { DeviceInfoData } from '@/apis/areas';
import { activeConnection, edit, type Turn, UnreadError } from '@/store/edits';
import { formatHongRect, parseHongRect, placedIn } from './area';
import { ensureHongKeysMigrated, storeMacros } from './list';
import { RECORD_LENGTH } from './records';
import type { HongMacroAction, HongMacroItem } from './types';

/** Keyboards that don't tell the size of their macro memory still show what is in it. */
const UNTOLD_SIZE = 256;

/** More actions than this fit into no macro of the connected keyboard. */
export const mostActions = () => (activeConnection().info?.hong_space_size || UNTOLD_SIZE) / RECORD_LENGTH;

/** A turn of the connected keyboard, with what it says of itself. */
async function editMacros<T>(job: (kb: Turn, info: DeviceInfoData) => Promise<T>): Promise<T> {
  const { info } = activeConnection();
  if (!info) throw new Error('The keyboard has not described itself yet');
  return edit([], (kb) => job(kb, info));
}

/** A part of the area could cut a macro in two. */
function macrosOf(kb: Turn, { _productId, hong_space_size }: DeviceInfoData): HongMacroItem[] {
  const area = kb.bytes('macroArea');
  if (area.length < (hong_space_size || UNTOLD_SIZE)) throw new UnreadError('A part of macroArea could not be read');
  return parseHongRect(area, _productId);
}

/** The list is only a picture of the keyboard's memory: without it the keyboard still plays the right macros. */
const show = (productId: number, macros: HongMacroItem[]) => storeMacros(productId, macros).catch((error) =>
  console.error('[Macro] 保存宏列表失败:', error));

/** Takes the macros that the keyboard holds into its list. When they can't be read, the list stays as it is. */
export const handleGetHongRect = (): Promise<void> => editMacros(async (kb, info) => {
  await ensureHongKeysMigrated(info._productId);
  await kb.read('macroArea');
  await show(info._productId, macrosOf(kb, info));
});

/**
 * Gives a macro other actions, or none. All others stay as the keyboard has them: a stored list may be older, or
 * another keyboard's.
 */
export const writeMacro = (slot: number, option: HongMacroAction[]): Promise<void> => editMacros(async (kb, info) => {
  await kb.refreshed('macroArea');
  const macros = macrosOf(kb, info);
  // Throws for a place that only an old list has.
  const next = macros.with(slot, { ...macros[slot], option });
  const area = formatHongRect(next, info.hong_space_size);
  await kb.write('macroArea', area);
  await show(info._productId, placedIn(area, next));
});
