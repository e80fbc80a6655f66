/*
 * Shows the switches as tiles, under a notice, for putting them under keys. The list, the
 * selection and the function that applies a switch come from useAxisUi, so the strip has to be
 * rendered within AxisUiProvider. A click calls that function with all selected keys, while a drag
 * only carries the data of its switch along. The lock of a running mode reaches both ways.
 */
import { Info } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useDragSource } from '@/components/keyboard';
import { Tile } from '@/components/ui';
import type { AxisTypeEntry } from '@/data/deviceConfig';
import { useAxisCalibration } from '../measuring/AxisCalibrationProvider';
import { AxisIcon } from './AxisIcon';
import './axisSwitches.css';
import { useAxisUi } from './AxisUiProvider';
import { axisTypeDragData, labelOf } from './dragging';

function AxisTypeNotice() {
  const { t } = useTranslation();
  return (
    <div className="axis-notice" role="note">
      <Info size={16} />
      <b>{t('keyboardDriver.axis.notice.title')}</b>
      <p>{t('keyboardDriver.axis.notice.body')}</p>
    </div>
  );
}

interface AxisTypeTileProps {
  option: AxisTypeEntry;
  disabled: boolean;
  onSelect: (option: AxisTypeEntry) => void;
}

function AxisTypeTile({ option, disabled, onSelect }: AxisTypeTileProps) {
  const { t } = useTranslation();
  const label = labelOf(option);
  // The id is made from the value of the switch, as is the React key of the tile, so no two
  // entries of the list may share a value.
  const drag = useDragSource(`axis-type-${option.value}`, axisTypeDragData(option), disabled);
  return (
    <Tile
      {...drag}
      icon={<AxisIcon ground={option.color} className="size-8" />}
      title={<span title={label}>{label}</span>}
      disabled={disabled}
      aria-label={t('keyboardDriver.axis.selection.tileAriaTemplate', { label })}
      onClick={() => onSelect(option)}
    />
  );
}

/** The switches to choose from: a click is for the selected keys, a drag for one key. */
export function AxisSwitchStrip() {
  const { t } = useTranslation();
  const { isSelectionLocked } = useAxisCalibration();
  const { axisTypeList, selection, applyAxisTypeToKeys } = useAxisUi();
  // The provider gives an empty list when there is no device config as well, so this text covers
  // that case too.
  if (!axisTypeList.length) return <p className="axis-no-switches">{t('keyboardDriver.axis.selection.emptyConfig')}</p>;
  return (
    <>
      <AxisTypeNotice />
      <section
        className="axis-switches"
        aria-label={t('keyboardDriver.axis.selection.title')}
        aria-disabled={isSelectionLocked}
      >
        <h2>{t('keyboardDriver.axis.selection.title')}</h2>
        <div>
          {axisTypeList.map((option) => (
            <AxisTypeTile
              key={option.value}
              option={option}
              disabled={isSelectionLocked}
              onSelect={({ value }) => applyAxisTypeToKeys(value, selection.selectedKeyIndices)}
            />
          ))}
        </div>
      </section>
    </>
  );
}
