/*
 * Lets the user choose the precision of rapid trigger and opens the dead zones. The switch goes
 * between the coarsest mode and the first finer one, the segment among all finer ones, and both go
 * through `choose`. That either applies the mode at once or asks first, and both ways end in
 * `applyMode`, which reports a failure.
 */
import { ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ConfirmDialog, Segment, Switch } from '@/components/ui';
import { useQuestion } from '@/hooks/useQuestion';
import { changePrecision } from '@/store/device';
import { tell } from '@/store/edits';
import { useKeyTravelData } from '../state/KeyTravelData';

/** Finer than this, in millimetres, is asked about first. */
const USUAL_STEP = 0.01;

/** The steps in which rapid trigger is set, the same for all keys. The coarsest one is chosen by switching this off. */
export function RtStepSection({ onShowDeadZone }: { onShowDeadZone: () => void }) {
  const { t } = useTranslation();
  const { modes, performanceMode } = useKeyTravelData().limits;
  // Relies on the order of `modes`: the first must be the coarsest. With an empty list `coarsest`
  // is undefined and `finer` empty, which disables the switch and shows the loading text.
  const [coarsest, ...finer] = modes;
  // Without modes this is false whatever `performanceMode` says. A mode that is not in the list
  // counts as on; the segment is then shown, but disabled.
  const isOverclockOn = coarsest !== undefined && performanceMode !== coarsest.value;

  const applyMode = (value: number) =>
    tell(changePrecision(value, modes), { log: '[KeyTravel] 切换精度失败:', failure: 'toast.saveFailed' });
  const { ask, about, dialog } = useQuestion<(typeof modes)[number]>(({ value }) => applyMode(value));
  // The search covers only the finer modes, so going back to the coarsest is never asked about. A
  // step of 0.005 mm is asked about, one of 0.01 mm is applied at once.
  const choose = (value: number) => {
    const mode = finer.find((candidate) => candidate.value === value);
    if (!mode || mode.step >= USUAL_STEP) return applyMode(value);
    return ask(mode);
  };
  return (
    <section className="pane" aria-label={t('keyboardDriver.keyTravel.rtStep.sectionAriaLabel')}>
      <button
        type="button"
        className="head"
        onClick={onShowDeadZone}
        aria-label={t('keyboardDriver.keyTravel.rtStep.expandDeadZone')}
      >
        <h2>{t('keyboardDriver.keyTravel.rtStep.deadZoneSettings')}</h2>
        <ChevronRight />
      </button>
      <hr />
      <div className="head">
        <h2>{t('keyboardDriver.keyTravel.rtStep.overclock')}</h2>
        <Switch
          name={t('keyboardDriver.keyTravel.rtStep.overclockToggle')}
          checked={isOverclockOn}
          disabled={!finer.length}
          onCheckedChange={(isOn) => choose((isOn ? finer[0] : coarsest).value)}
        />
      </div>
      {!coarsest && <p className="ui-help">{t('keyboardDriver.keyTravel.rtStep.loading')}</p>}
      {isOverclockOn && (
        <Segment
          name={t('keyboardDriver.keyTravel.rtStep.overclock')}
          value={performanceMode}
          onValueChange={choose}
          disabled={!finer.some(({ value }) => value === performanceMode)}
          options={finer.map(({ value, step }) => ({ value, label: `${step} mm` }))}
        />
      )}
      <p className="ui-help">{t('keyboardDriver.keyTravel.rtStep.overclockHint')}</p>
      <ConfirmDialog
        {...dialog}
        title={t('keyboardDriver.keyTravel.rtStep.confirmTitle')}
        about={t('keyboardDriver.keyTravel.rtStep.precisionWarn', { step: about?.step })}
        cancel={t('keyboardDriver.keyTravel.rtStep.cancel')}
        act={t('keyboardDriver.keyTravel.rtStep.confirm')}
      />
    </section>
  );
}
