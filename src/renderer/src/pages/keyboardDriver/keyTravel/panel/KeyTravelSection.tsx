/*
 * Shows the press and release travel of the selected keys in two columns that depend on rapid
 * trigger. While that is on, the press value is labelled as the first trigger, and the release
 * value stays visible but locked, with a hint beside its label. Press values below 0.1 mm are
 * asked about before they are set: 0.09 is, 0.1 is not.
 */
import { Info } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Tooltip } from '@/components/ui';
import { useShownTravel } from '../state/KeyTravelData';
import { TravelColumn } from './TravelColumn';

/** Where a key acts on its way down, and where it is let go. */
export function KeyTravelSection() {
  const { t } = useTranslation();
  const { isRapidTrigger } = useShownTravel();
  // Used twice, as the tooltip and as the accessible name of its button, which holds nothing but
  // an icon.
  const releaseHint = t('keyboardDriver.keyTravel.travel.releaseRtHint');
  return (
    <section className="pane" aria-label={t('keyboardDriver.keyTravel.travel.sectionAriaLabel')}>
      <h2>{t('keyboardDriver.keyTravel.travel.sectionTitle')}</h2>
      <div className="columns">
        <TravelColumn
          of="press"
          label={t(
            isRapidTrigger ? 'keyboardDriver.keyTravel.travel.firstTrigger' : 'keyboardDriver.keyTravel.travel.trigger',
          )}
          warning={{
            below: 0.1,
            title: t('keyboardDriver.keyTravel.travel.lowThresholdWarn.title'),
            about: t('keyboardDriver.keyTravel.travel.lowThresholdWarn.description'),
            cancel: t('keyboardDriver.keyTravel.travel.lowThresholdWarn.cancel'),
            act: t('keyboardDriver.keyTravel.travel.lowThresholdWarn.confirm'),
          }}
        />
        <TravelColumn
          of="release"
          label={t('keyboardDriver.keyTravel.travel.release')}
          disabled={isRapidTrigger}
          hint={isRapidTrigger && (
            <Tooltip tip={releaseHint}>
              <button type="button" className="hint" aria-label={releaseHint}>
                <Info size={14} />
              </button>
            </Tooltip>
          )}
        />
      </div>
    </section>
  );
}
