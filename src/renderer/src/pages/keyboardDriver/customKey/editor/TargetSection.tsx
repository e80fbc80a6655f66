/*
 * Lets the user switch between an address and a program, and shows the input of the chosen kind
 * with its hint or error. It keeps no state: the values come from the draft, and each change goes
 * back through a callback.
 */
import { Link, Upload } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { Segment, TextField } from '@/components/ui';
import { Steady } from '@/components/ui/Steady';
import { AppPickerCombobox } from './AppPickerCombobox';
import type { ChosenApp, Draft, Read } from './draft';
import { FieldError, Section } from './Section';

interface TargetSectionProps {
  draft: Draft;
  /**
   * Replaces the hint by the error for either kind, and marks the address field as invalid.
   */
  invalid: boolean;
  onTypeChange: (type: Draft['type']) => void;
  onUrlChange: (url: string) => void;
  onUrlKeyDown: (event: KeyboardEvent) => void;
  onAppChange: (app: ChosenApp) => void;
  /**
   * Handed on to the program picker; a typed address is in the draft at once and needs no waiting.
   */
  read: Read;
}

/** What the key opens: an address, or a program. */
export function TargetSection(
  { draft, invalid, onTypeChange, onUrlChange, onUrlKeyDown, onAppChange, read }: TargetSectionProps,
) {
  const { t } = useTranslation();
  // The draft holds `url` and `app` side by side, so switching there and back brings the earlier
  // input up again.
  const { type, url, app } = draft;
  const title = t('keyboardDriver.customKey.drawer.bindType.section');
  // `as const` keeps the values as the literals 'url' and 'app', not any string, to fit the
  // draft's `type`.
  const types = [
    {
      value: 'url',
      label: (
        <>
          <Link size={14} />
          <Steady>{t('keyboardDriver.customKey.drawer.bindType.urlTab')}</Steady>
        </>
      ),
    },
    {
      value: 'app',
      label: (
        <>
          <Upload size={14} />
          <Steady>{t('keyboardDriver.customKey.drawer.bindType.appTab')}</Steady>
        </>
      ),
    },
  ] as const;
  // `type` is also part of the text keys: 'app' leads to `appError` or `appHint`, so another kind
  // would need texts of both names.
  return (
    <Section title={title}>
      <Segment name={title} options={types} value={type} onValueChange={onTypeChange} />
      {type === 'url'
        ? (
          <TextField
            name={t('keyboardDriver.customKey.drawer.bindType.urlTab')}
            aria-invalid={invalid}
            aria-describedby="custom-key-target-error"
            value={url}
            placeholder={t('keyboardDriver.customKey.drawer.bindType.urlPlaceholder')}
            onValueChange={onUrlChange}
            onKeyDown={onUrlKeyDown}
          />
        )
        : <AppPickerCombobox value={app} onChange={onAppChange} read={read} />}
      {invalid
        ? (
          <FieldError id="custom-key-target-error">
            {t(`keyboardDriver.customKey.drawer.bindType.${type}Error`)}
          </FieldError>
        )
        : <p className="ui-help">{t(`keyboardDriver.customKey.drawer.bindType.${type}Hint`)}</p>}
    </Section>
  );
}
