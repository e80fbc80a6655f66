/*
 * Draws the caps and turns what is done to them into selections and dropped switches. The look of
 * a cap is put together from its layout item, its switch and, during a calibration, whether its
 * slot is among the calibrated ones. Presses and painting go back into the shared selection, and
 * drops are taken through the key's target.
 */
import { useTranslation } from 'react-i18next';
import {
  Board,
  type PlacedKey,
  capLegend,
  type CapLook,
  getKeyLabel,
  type LightColours,
  usePaintSelection,
} from '@/components/keyboard';
import { useBoardLight } from '@/components/keyboard/useBoardLight';
import type { KeyboardLayoutConfig } from '@/data/deviceConfig';
import { slotFromTripletStart } from '@shared/keyboard';
import { useAxisCalibration } from '../measuring/AxisCalibrationProvider';
import { AxisGlyph } from '../switches/AxisIcon';
import { useAxisUi } from '../switches/AxisUiProvider';
import { axisKeyTarget } from '../switches/dragging';

/**
 * One list outside the component, so the board gets the same object at each drawing.
 */
const DARK: LightColours = [];

/** The caps with their switches: press one or paint over several to select them, or drop a switch on one. */
export function KeyboardGrid({ keyboard }: { keyboard: KeyboardLayoutConfig }) {
  const { t } = useTranslation();
  const { mode, calibrated, live } = useAxisCalibration();
  const { selection, switchOf } = useAxisUi();
  // Read in every mode, because a hook must not be called conditionally; the choice of DARK is
  // made further down.
  const light = useBoardLight(keyboard.layout);
  const paint = usePaintSelection<number>({
    selected: selection.selectedKeyIndices,
    onChange: selection.setSelection,
    idOf: ({ key }) => key.item.index,
  });
  // look asks for each cap with an index, and a set answers without a search through the list.
  const selected = new Set(selection.selectedKeyIndices);

  // A layout index is the start of a triplet while calibrated holds slots, so it is converted
  // before the lookup. Outside a calibration the status is empty and leaves the cap's name as it
  // is.
  const calibrationOf = (index: number): Pick<CapLook, 'calibration'> & { status: string } => {
    if (mode !== 'calibration') return { status: '' };
    return calibrated.has(slotFromTripletStart(index))
      ? { calibration: 'done', status: `，${t('keyboardDriver.axis.keyStatus.calibrated')}` }
      : { calibration: 'todo', status: `，${t('keyboardDriver.axis.keyStatus.uncalibrated')}` };
  };
  const look = ({ item }: PlacedKey): CapLook => {
    const [name, face] = [item.code ?? getKeyLabel(item), capLegend(item)];
    // A cap without an index has no switch to look up and ends here as passive. The item.index! in
    // onPress relies on such caps not being pressed.
    if (item.index === undefined) return { name, face, passive: true };
    const { option, isOnItsWay } = switchOf(item.index);
    const { status, calibration } = calibrationOf(item.index);
    return {
      name: name + status,
      face,
      calibration,
      selected: selected.has(item.index),
      onItsWay: isOnItsWay,
      corner: option && { icon: AxisGlyph, ground: option.color },
    };
  };
  // Readings are passed on outside idle, and drops are taken in idle alone. onPress toggles a key
  // when clicks is 0; with other counts it does nothing, and selecting is left to paint.
  return (
    <Board
      {...keyboard}
      label={t('keyboardDriver.axis.ariaKeyboard')}
      look={look}
      paint={paint}
      live={mode === 'idle' ? undefined : live}
      light={mode === 'calibration' ? DARK : light}
      onPress={({ item }, clicks) => clicks === 0 && selection.toggleKey(item.index!)}
      dropTarget={({ item }) => (mode === 'idle' && item.index !== undefined ? axisKeyTarget(item.index) : null)}
    />
  );
}
