/*
 * Draws the caps with their travel values and turns presses into a selection, or into a question
 * about restoring an advanced key. A preview's travels or the keyboard's wanted ones go through
 * `useTravelLooks`, and the marks for selected and pending keys are laid over the result. The
 * selection itself is shared state from `useKeyTravelData`, so pressing and painting here both
 * write to the same list.
 */
import { useTranslation } from 'react-i18next';
import { Board, type PlacedKey, useLegends, usePaintSelection, useSequentialClickConfirm } from '@/components/keyboard';
import { useBoardLight } from '@/components/keyboard/useBoardLight';
import { useOwnCode } from '@/components/keyboard/useTypedTable';
import { ConfirmDialog } from '@/components/ui';
import type { KeyboardLayoutConfig, LayoutKey } from '@/data/deviceConfig';
import { useQuestion } from '@/hooks/useQuestion';
import { useKeyboardStore } from '@/store/device';
import { restoreAdvancedKey } from '@/store/keymap';
import { isAdvancedKeyTriplet, PAIR_MODES, slotFromTripletStart } from '@shared/keyboard';
import { useKeyTravelData, useWantedTravel } from '../state/KeyTravelData';
import { useTravelLooks } from './useTravelLooks';

/** A travel area to show in place of the keyboard's, and by their places the keys to mark. Nobody selects keys then. */
export interface TravelPreview {
  travels: readonly number[];
  selectedKeys: Readonly<Record<number, true>>;
}

interface KeyTravelKeyboardGridProps {
  keyboard: KeyboardLayoutConfig;
  showQuickTravelData: boolean;
  preview?: TravelPreview;
}

/** The caps with their travel: press one or paint over several to select them, click an advanced one twice to restore it. */
export function KeyTravelKeyboardGrid({ keyboard, showQuickTravelData, preview }: KeyTravelKeyboardGridProps) {
  const { t } = useTranslation();
  const { keyLegend } = useLegends();
  const ownCode = useOwnCode();
  const { selection } = useKeyTravelData();
  const { selectedKeyIndices, setSelection, toggleKey } = selection;
  const { area, onTheirWay } = useWantedTravel();
  // A preview with no travels leaves the keyboard's own area on show, while its `selectedKeys`
  // still mark the caps.
  const shown = preview?.travels.length ? preview.travels : area;
  const lookOf = useTravelLooks(shown, showQuickTravelData);
  const light = useBoardLight(keyboard.layout);
  const restore = useQuestion<LayoutKey & { isPair: boolean }>(({ index }) => void restoreAdvancedKey(index!));
  const { onTriggerClick } = useSequentialClickConfirm((item: LayoutKey) => {
    // Read from the store at the time of the click, not from a render. The answer is kept with the
    // question, so the dialog's text does not change while it is open.
    const isPair = PAIR_MODES.includes(useKeyboardStore.getState().currentKeyRect[item.index!]);
    restore.ask({ ...item, isPair });
  });
  const paint = usePaintSelection<number>({
    selected: selectedKeyIndices,
    onChange: setSelection,
    idOf: ({ key }) => key.item.index,
  });

  // A set, because `look` asks it about one cap after another.
  const selected = new Set(selectedKeyIndices);
  // A key without an index has no place in the table, so it keeps its plain look and is neither
  // marked nor pending.
  const look = (key: PlacedKey) => {
    const { index } = key.item;
    const look = lookOf(key);
    if (index === undefined) return look;
    // The marks come after the spread so that they win over the plain look. Pending is shown only
    // with the keyboard's own area, since a previewed travel is not what is being written.
    return {
      ...look,
      ...(preview ? { passive: true, selected: preview.selectedKeys[index] } : { selected: selected.has(index) }),
      onItsWay: shown === area && onTheirWay.has(slotFromTripletStart(index)),
    };
  };
  // Zero clicks means plain selecting. Any other count matters only for an advanced key, where it
  // is passed on to the click confirmation.
  const press = ({ item }: PlacedKey, clicks: number) => {
    if (clicks === 0) toggleKey(item.index!);
    else if (isAdvancedKeyTriplet(useKeyboardStore.getState().currentKeyRect, item.index!)) {
      onTriggerClick(item, clicks);
    }
  };
  return (
    <>
      <Board
        {...keyboard}
        label={t('keyboardDriver.keyTravel.keyboardAriaLabel')}
        look={look}
        light={light}
        paint={paint}
        onPress={press}
      />
      {restore.about && (
        <ConfirmDialog
          {...restore.dialog}
          danger
          title={t('keyboardDriver.keyTravel.restoreAdvancedKey.title')}
          about={restore.about.isPair
            ? t('keyboardDriver.advancedKey.deleteDialog.descriptionMultiple')
            : t('keyboardDriver.keyTravel.restoreAdvancedKey.description', {
              key: keyLegend(ownCode(restore.about.index!) ?? restore.about.code ?? ''),
            })}
          cancel={t('keyboardDriver.keyTravel.restoreAdvancedKey.cancel')}
          act={t('keyboardDriver.keyTravel.restoreAdvancedKey.confirm')}
        />
      )}
    </>
  );
}
