/*
 * Draws the phases of a firmware upgrade as an ordered list: those before `phaseIndex` count as
 * past, the one at it is the current step, and `done` makes all of them past with none current.
 */
import { useTranslation } from 'react-i18next';
import { getFirmwareUpgradePhases } from '@/store/firmware';

interface PhaseIndicatorProps {
  phaseIndex: number;
  done: boolean;
}

export function PhaseIndicator({ phaseIndex, done }: PhaseIndicatorProps) {
  const { t } = useTranslation();
  return (
    <ol className="phases" aria-label={t('keyboardDriver.setting.firmware.upgradePhasesAriaLabel')}>
      {getFirmwareUpgradePhases().map((name, index) => (
        <li
          key={name}
          className={done || index < phaseIndex ? 'is-past' : undefined}
          aria-current={!done && index === phaseIndex ? 'step' : undefined}
        >
          {name}
        </li>
      ))}
    </ol>
  );
}
