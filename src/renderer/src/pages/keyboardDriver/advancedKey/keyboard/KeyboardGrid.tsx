/*
 * Draws the caps of the board and handles presses on them. useCapLook derives the look of each cap
 * from the current key table and the page state, while KeyboardGrid selects the pressed key and,
 * for a key with an advanced function, counts clicks towards ending it. The index of a cap is its
 * place in both the current and the factory table. Ending a function passes through two steps, the
 * repeated click and then a dialog.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useCustomKeyFaces } from '@/components/customKeys';
import { Board, type PlacedKey, type CapLook, getKeyLabel, useSequentialClickConfirm } from '@/components/keyboard';
import { useKeyButtonText } from '@/components/keyboard/keyLabels';
import { useBoardLight } from '@/components/keyboard/useBoardLight';
import { useResolvedKeyboardLayout } from '@/components/keyboard/useResolvedKeyboardLayout';
import type { KeyboardLayoutConfig, LayoutKey } from '@/data/deviceConfig';
import { useQuestion } from '@/hooks/useQuestion';
import { useKeyboardStore } from '@/store/device';
import { restoreAdvancedKey } from '@/store/keymap';
import {
  type AdvancedMode,
  advancedModeAt,
  findTripleStartIndex,
  resolveKeyCodeFromTripletStart,
  tripletAt,
  WAKEUP_TRIPLE,
} from '@shared/keyboard';
import { DeleteDialog } from '../DeleteDialog';
import { useAdvancedKeyPage, useAdvancedKeyState } from '../state/page';

const nameOf = (item: LayoutKey) => item.code ?? getKeyLabel(item);

/** What each cap shows of the Windows layer, whichever layer is in use. */
function useCapLook(reserved: number | null, armed?: number) {
  const { t } = useTranslation();
  const table = useKeyboardStore((state) => state.currentKeyRect);
  const page = useAdvancedKeyPage();
  // The physical key of the open editor goes before the selected one. Index 0 is kept, since only
  // null and undefined fall through.
  const marked = useAdvancedKeyState(({ editor, selected }) => editor?.physical ?? selected?.index);
  const customKeyFace = useCustomKeyFaces();
  const faceOf = useKeyButtonText({ table });

  return ({ item }: PlacedKey): CapLook => {
    const { index } = item;
    const name = nameOf(item);
    // Without an index there is no place in the table to read, so this must come before any
    // lookup.
    if (index === undefined) return { name, face: faceOf(item), passive: true };
    const look = { name, face: customKeyFace(tripletAt(table, index)) ?? faceOf(item) };
    // Returns early, so the reserved key never shows as selected, armed or advanced.
    if (index === reserved) return { ...look, inert: true, title: t('keyboardDriver.advancedKey.keyHints.reserved') };
    const isArmed = index === armed;
    const hint = isArmed ? 'restoreArmed' : 'restoreHint';
    // Only taken keys get a hint; once armed, it changes from restoreHint to restoreArmed.
    const title = page.isTaken(index)
      ? t(`keyboardDriver.advancedKey.keyHints.${hint}`, { keyLabel: name })
      : undefined;
    return {
      ...look,
      title,
      armed: isArmed,
      selected: index === marked,
      advanced: advancedModeAt(table, index),
    };
  };
}

interface AdvancedKeyAt {
  start: number;
  mode?: AdvancedMode;
}

/** The caps: click one to choose it, or twice quickly to end its advanced function. */
export function KeyboardGrid({ layout, width, height }: KeyboardLayoutConfig) {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const factory = useKeyboardStore((state) => state.defaultKeyRect);
  // Searched in the factory table, so remapping keys does not move the reserved place.
  const reserved = useMemo(() => findTripleStartIndex(factory, WAKEUP_TRIPLE), [factory]);
  const rows = useResolvedKeyboardLayout(layout);
  const light = useBoardLight(rows);
  const restore = useQuestion<AdvancedKeyAt>(({ start }) => void page.during(restoreAdvancedKey(start)));
  // Reads the table from the store at the moment of asking, so the dialog names the mode the key
  // has then, not the one at the last render.
  const { armedKey, onTriggerClick } = useSequentialClickConfirm((start: number) =>
    restore.ask({ start, mode: advancedModeAt(useKeyboardStore.getState().currentKeyRect, start) })
  );
  const look = useCapLook(reserved, armedKey ?? undefined);

  const press = ({ item: { index, code } }: PlacedKey, clicks: number) => {
    if (index === undefined || index === reserved) return;
    // A cap without a code takes its name from the factory table. If that gives none, the key is
    // not selected, but its function can still be ended.
    const name = code ?? resolveKeyCodeFromTripletStart(index, factory);
    if (name) page.select({ index, code: name });
    // A press reported with zero clicks only selects. The selection comes first, so the first of
    // two clicks already selects the key.
    if (clicks > 0 && page.isTaken(index)) onTriggerClick(index, clicks);
  };
  return (
    <>
      <Board
        layout={rows}
        width={width}
        height={height}
        label={t('keyboard.layers.ariaKeyboardPreview')}
        look={look}
        light={light}
        onPress={press}
      />
      <DeleteDialog {...restore.dialog} mode={restore.about?.mode} />
    </>
  );
}
