import { activeConnection, edit, Refusal, type Turn, UnreadableError } from '@/store/edits';
import {
  areas,
  formatHongRect,
  type HongMacroAction,
  type HongMacroItem,
  isSameMacro,
  parseHongRect,
  placedIn,
  RECORD_LENGTH,
  TooManyActionsError,
} from '@shared/keyboard';
import { ensureHongKeysMigrated, storeMacros } from './list';

/** More actions than this fit into no macro of the connected keyboard. */
export function mostActions(): number {
  const { info } = activeConnection();
  return info ? areas.macroArea.size(info) / RECORD_LENGTH : 0;
}

/** A part of the area could cut a macro in two. */
function macrosOf(kb: Turn): HongMacroItem[] {
  const area = kb.bytes('macroArea');
  if (area.length < areas.macroArea.size(kb.info)) throw new UnreadableError('A part of macroArea could not be read');
  return parseHongRect(area, kb.info._productId);
}

function areaOf(macros: readonly HongMacroItem[], size: number): number[] {
  try {
    return formatHongRect(macros, size);
  } catch (error) {
    throw error instanceof TooManyActionsError ? new Refusal('toast.macroTooLong', { count: error.count }) : error;
  }
}

/** The list is only a picture of the keyboard's memory: without it the keyboard still plays the right macros. */
const show = (productId: number, macros: HongMacroItem[]) =>
  storeMacros(productId, macros).catch((error) => console.error('[Macro] 保存宏列表失败:', error));

/** Takes the macros that the keyboard holds into its list. When they can't be read, the list stays as it is. */
export const handleGetHongRect = (): Promise<void> => edit([], async (kb) => {
  const { _productId } = kb.info;
  await ensureHongKeysMigrated(_productId);
  await kb.read('macroArea');
  await show(_productId, macrosOf(kb));
});

/**
 * Gives a macro other actions, or none. All others stay as the keyboard has them: a stored list may be older, or
 * another keyboard's. So does one that is not as the user `saw` it: a recording can wait until its profile is back.
 */
export async function putMacro(
  kb: Turn,
  slot: number,
  option: HongMacroAction[],
  saw?: HongMacroAction[],
): Promise<void> {
  await kb.latest('macroArea');
  const macros = macrosOf(kb);
  if (saw && !isSameMacro(saw, macros[slot].option)) {
    await show(kb.info._productId, macros);
    throw new Refusal('toast.macroReplaced');
  }
  // Throws for a place that only an old list has.
  const next = macros.with(slot, { ...macros[slot], option });
  const area = areaOf(next, kb.info.hong_space_size);
  await kb.write('macroArea', area);
  await show(kb.info._productId, placedIn(area, next));
}

export const writeMacro = (slot: number, option: HongMacroAction[], saw?: HongMacroAction[]): Promise<void> =>
  edit([], (kb) => putMacro(kb, slot, option, saw));
