/*
 * Offers the switch for Windows lighting, with a confirmation in front of it and a picture behind
 * a link in its help text. Flipping the switch only calls `ask` with the wanted state; the
 * callback given to `useQuestion` is what saves it. The picture's dialog has its own open state
 * and takes no part in the question.
 */
import { Image } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmDialog, Dialog, Setting, Switch } from '@/components/ui';
import { useQuestion } from '@/hooks/useQuestion';
import { useKeyboardSetting } from '@/store/device';
import schematic from './dynamicLighting.jpg';
import { save } from './save';
import './dynamicLighting.css';

const texts = 'keyboardDriver.performance.dynamicLighting';

/** Whether Windows lights the keyboard. The keyboard restarts with each change, so this asks first. */
export function DynamicLightingRow() {
  const { t } = useTranslation();
  // The switch reads its position from the stored setting and not from `target`, so it does not
  // move just because the question was asked.
  const { ask, about: target, dialog } = useQuestion<boolean>((on) => save({ windowsDynamicLighting: on }));
  // `target` is the state asked for: `true` picks `enableTitle` and its companions. `false` and no
  // question at all both pick the `disable` texts.
  const change = target ? 'enable' : 'disable';
  return (
    <>
      <Setting id="performance-dynamic-lighting" label={t(`${texts}.title`)} help={<About />}>
        <Switch checked={useKeyboardSetting('windowsDynamicLighting')} onCheckedChange={ask} />
      </Setting>
      <ConfirmDialog
        {...dialog}
        title={t(`${texts}.dialog.${change}Title`)}
        about={t(`${texts}.dialog.${change}Description`)}
        cancel={t(`${texts}.dialog.cancel`)}
        act={t(`${texts}.dialog.${change}Action`)}
      />
    </>
  );
}

/**
 * Help text with a button inside the sentence, which is why it is put together from separate
 * translated pieces.
 */
function About() {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      {t(`${texts}.descriptionPrefix`)}{' '}
      <button
        type="button"
        className="schematic-link"
        aria-label={t(`${texts}.schematicAriaLabel`)}
        onClick={() => setOpen(true)}
      >
        <Image size={12} />
        {t(`${texts}.schematic`)}
      </button>
      。
      <Dialog
        open={isOpen}
        onOpenChange={setOpen}
        close={t('common.close')}
        title={t(`${texts}.title`)}
        className="lighting-schematic"
      >
        <img src={schematic} alt={t(`${texts}.schematicAlt`)} />
      </Dialog>
    </>
  );
}
