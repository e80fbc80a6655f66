/*
 * Offers the dead zones of the selected keys as travel columns, with a way back to the other
 * settings. The bottom column is there for every keyboard, the top one only if the limits and the
 * product allow it. Very small bottom values are met twice: by a text under the slider and by a
 * question from the column before they are set.
 */
import { ArrowLeft, TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '@/components/ui';
import { toMillimetres } from '@shared/keyboard';
import { useKeyTravelData, useShownTravel } from '../state/KeyTravelData';
import { TravelColumn } from './TravelColumn';

/** It has long records, but no top dead zone. */
const WITHOUT_TOP_DEAD_ZONE = 12872;
/** In millimetres. */
const SENSITIVE = 0.1;

/** How much of a key's way counts for nothing, at both its ends. */
export function DeadZonePanel({ onBack }: { onBack: () => void }) {
  const { t } = useTranslation();
  // A `productId` that is not above zero also hides the top column, whatever `hasTopDeadZone`
  // says.
  const { hasTopDeadZone, productId, keyStep } = useKeyTravelData().limits;
  // Counted in steps, so it is converted before it is compared with `SENSITIVE`. The text and the
  // question have different bounds: 0.08 mm shows the text but is set without asking, 0.04 mm is
  // asked about too.
  const { bottomDeadZone } = useShownTravel();
  const title = t('keyboardDriver.keyTravel.deadZone.panelTitle');
  return (
    <section className="pane is-dead-zone" aria-label={title}>
      <div className="head">
        <IconButton look="ghost" name={t('keyboardDriver.keyTravel.deadZone.backAriaLabel')} onClick={onBack}>
          <ArrowLeft />
        </IconButton>
        <h2>{title}</h2>
      </div>
      <div className="columns">
        {hasTopDeadZone && productId > 0 && productId !== WITHOUT_TOP_DEAD_ZONE && (
          <TravelColumn of="topDeadZone" label={t('keyboardDriver.keyTravel.deadZone.topDeadZone')} />
        )}
        <TravelColumn
          of="bottomDeadZone"
          label={t('keyboardDriver.keyTravel.deadZone.bottomDeadZone')}
          warning={{
            below: 0.05,
            restores: true,
            title: t('keyboardDriver.keyTravel.deadZone.confirmTitle'),
            about: t('keyboardDriver.keyTravel.deadZone.confirmDescription'),
            cancel: t('keyboardDriver.keyTravel.deadZone.cancel'),
            act: t('keyboardDriver.keyTravel.deadZone.confirm'),
          }}
        >
          {toMillimetres(bottomDeadZone, keyStep) <= SENSITIVE && (
            <p className="warning">
              <TriangleAlert size={14} />
              {t('keyboardDriver.keyTravel.deadZone.bottomWarning')}
            </p>
          )}
        </TravelColumn>
      </div>
    </section>
  );
}
