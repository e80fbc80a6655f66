import { useTranslation } from 'react-i18next';
import { KeySlot, type KeySlotProps } from './KeySlot';
import { useLegends } from './useResolvedKeyboardLayout';

interface KeyDropZoneProps extends Pick<KeySlotProps, 'onClear' | 'onClick' | 'dropTarget' | 'next' | 'className'> {
  /** A caption in the slot. */
  label?: string;
  /** The name of the action that the slot holds; empty for none. */
  keyCode: string;
  /** The accessible name, where it is not made from the caption and the key. */
  dropZoneLabel?: string;
  disabled?: boolean;
  disabledTitle?: string;
}

/** A slot of an editor for what a key shall do. */
export function KeyDropZone({ label, keyCode, dropZoneLabel, disabled, disabledTitle, ...slot }: KeyDropZoneProps) {
  const { t } = useTranslation();
  const { keyLegend } = useLegends();
  const code = keyCode || t('keyboardDriver.advancedKey.dropZone.currentKeyUnset');
  const name = dropZoneLabel ?? (label
    ? t('keyboardDriver.advancedKey.dropZone.labelKeyTemplate', { label, code })
    : t('keyboardDriver.advancedKey.dropZone.currentKeyTemplate', { code }));
  return (
    <KeySlot
      {...slot}
      caption={label}
      keyText={keyLegend(keyCode)}
      disabled={disabled}
      title={disabledTitle}
      name={disabled ? name + t('keyboardDriver.advancedKey.dropZone.disabledSuffix') : name}
      clearName={t('keyboardDriver.advancedKey.dropZone.clearAriaLabel')}
    />
  );
}
