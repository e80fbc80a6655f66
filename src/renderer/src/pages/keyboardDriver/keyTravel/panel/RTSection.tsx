/*
 * Switches rapid trigger for the selected keys and shows its press and release columns while it is
 * on. The switch commits through the shared edits, as the columns do, and its state is read back
 * from the shown travel. Whether down and up are set separately is no travel value: it goes
 * straight to its own setter in the shared data, and can be changed only while rapid trigger is
 * on.
 */
import { useTranslation } from 'react-i18next';
import { useStore } from 'zustand';
import { onItsWay, Setting, Switch } from '@/components/ui';
import { useKeyTravelData, useShownTravel, useTravelChange } from '../state/KeyTravelData';
import { TravelColumn } from './TravelColumn';

/** Rapid trigger: a key acts and is let go by how far it moves, wherever it is. */
export function RTSection() {
  const { t } = useTranslation();
  const { edits, isSeparatelySetDownAndUp, setIsSeparatelySetDownAndUp } = useKeyTravelData();
  const { isRapidTrigger } = useShownTravel();
  const changeOf = useTravelChange();
  // Looks for the presence of the field, not its value, so switching off counts as much as
  // switching on. An edit under way for other keys counts as well.
  const isOnItsWay = useStore(edits.store, ({ underWay }) => underWay.some(({ values }) => 'isRapidTrigger' in values));
  return (
    <section className="pane" aria-label={t('keyboardDriver.keyTravel.rt.sectionAriaLabel')}>
      <div className="head">
        <h2>{t('keyboardDriver.keyTravel.rt.sectionTitle')}</h2>
        <Switch
          name={t('keyboardDriver.keyTravel.rt.toggleAriaLabel')}
          checked={isRapidTrigger}
          // What is on its way is shown for its own keys: a promise would make the switch show it for any.
          onCheckedChange={(isOn) => void edits.commit(changeOf({ isRapidTrigger: isOn }))}
          {...(isOnItsWay && onItsWay)}
        />
      </div>
      <div className="columns">
        {isRapidTrigger
          ? (
            <>
              <TravelColumn of="rapidPress" label={t('keyboardDriver.keyTravel.rt.quickPress')} />
              <TravelColumn of="rapidRelease" label={t('keyboardDriver.keyTravel.rt.quickRelease')} />
            </>
          )
          : <p className="ui-help">{t('keyboardDriver.keyTravel.rt.disabledHint')}</p>}
        <Setting
          className="separate"
          label={t('keyboardDriver.keyTravel.rt.separateToggle.title')}
          help={t('keyboardDriver.keyTravel.rt.separateToggle.description')}
        >
          <Switch
            name={t('keyboardDriver.keyTravel.rt.separateToggle.ariaLabel')}
            disabled={!isRapidTrigger}
            checked={isSeparatelySetDownAndUp}
            onCheckedChange={setIsSeparatelySetDownAndUp}
          />
        </Setting>
      </div>
    </section>
  );
}
