import type { TextKey } from '@/locales';
import { Refusal } from '@/store/edits';
import { mostActions } from '@/store/macros';
import { type HongMacroAction, type HongMacroItem, isPlayable } from '@shared/keyboard';

/** Offers the actions of a macro as a file that `readMacroFile` takes. */
export function exportMacro({ name, key, option }: HongMacroItem) {
  const file = new Blob([JSON.stringify(option, null, 2)], { type: 'application/json' });
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = `${name}_${key}.json`;
  link.click();
  URL.revokeObjectURL(link.href);
}

const attempt = async <T>(step: () => T | Promise<T>, failure: TextKey): Promise<T> => {
  try {
    return await step();
  } catch {
    throw new Refusal(failure);
  }
};

/** The actions in a file. One that the keyboard could not play spoils them all, and so do more than it can hold. */
export async function readMacroFile(file: File): Promise<HongMacroAction[]> {
  const text = await attempt(() => file.text(), 'toast.readFileFailed');
  const actions = await attempt<unknown>(() => JSON.parse(text), 'toast.macroJsonParseFailed');
  if (Array.isArray(actions) && actions.length > mostActions()) throw new Refusal('toast.keyCountLimitReached');
  if (Array.isArray(actions) && actions.length > 0 && actions.every(isPlayable)) return actions;
  throw new Refusal('toast.invalidMacroDataFormat');
}
