/*
 * Draws the editor for the modes tgl, mt and end: the physical key, one or two action slots, a
 * time slider with a sentence about its effect, and a board to pick keys from. The table
 * timedModes says which slots a mode has, and the position of a slot there is its index into the
 * editor's keys. All changes go through the page to the shared editor, so slots, slider and hint
 * stay in step.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { BoardKeys, KeyDropZone, useLegends } from '@/components/keyboard';
import { Slider } from '@/components/ui';
import { withPickedKey } from '../state/editor';
import { useAdvancedKeyPage, useEditor } from '../state/page';
import { InfoTip } from './InfoTip';
import { PhysicalKeyTip, PhysicalKeyZone } from './PhysicalKeyZone';
import { type SlotOptions, type TimedMode, timedModes } from './timedModes';
import './timedContent.css';

const Captioned = ({ label, tip, children }: { label: string; tip: ReactNode; children: ReactNode }) => (
  <div>
    <span className="caption">{tip}{label}</span>
    {children}
  </div>
);

function ActionSlot({ mode, at, slot }: { mode: TimedMode; at: number; slot: SlotOptions }) {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const code = useEditor((editor) => editor.keys[at]);
  // With its single slot, tgl needs no target: the slot is next once a physical key is chosen, as
  // long as it is empty and no stored key is open. The check is against undefined because index 0
  // is a key as well. The other modes follow the target, which a click on a slot sets.
  const isNext = useEditor(({ target, physical, opened }) =>
    mode === 'tgl' ? !opened && physical !== undefined && !code : target === at
  );
  const label = t(slot.label);
  return (
    <Captioned label={label} tip={<InfoTip name={label} tip={t(slot.tip)} />}>
      <KeyDropZone
        keyCode={code}
        dropZoneLabel={slot.name && t(slot.name)}
        next={isNext}
        dropTarget={{ id: slot.id, data: at }}
        onClick={mode === 'tgl' ? undefined : () => page.choose(at)}
        onClear={() => page.clear(at)}
      />
    </Captioned>
  );
}

function Time({ mode }: { mode: TimedMode }) {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const time = useEditor((editor) => editor.time);
  const label = t(`keyboardDriver.advancedKey.${mode}.timeLabel`);
  // Serves both while the thumb moves and when it is released, so the number and the hint follow
  // the drag.
  const setTime = (next: number) => page.change((editor) => ({ ...editor, time: next }));
  return (
    <>
      <div className="time">
        <span>{label}</span>
        <b>{time}</b>
        <Slider
          name={label}
          valueText={`${time} ms`}
          value={time}
          min={0}
          max={1000}
          onValueChange={setTime}
          onValueCommit={setTime}
        />
      </div>
      <Hint mode={mode} time={time} />
    </>
  );
}

function Hint({ mode, time }: { mode: TimedMode; time: number }) {
  const { t } = useTranslation();
  const { keyLegend } = useLegends();
  // The order is that of the end slots in timedModes: press first, release second. The other modes
  // do not use these two.
  const [press, release] = useEditor((editor) => editor.keys);
  // Until a key is chosen, the name of its trigger stands in for the legend. With a time of 300
  // and only the first key set, the sentence gets 300, that key's legend and the release trigger's
  // name.
  const text = mode === 'end'
    ? t('keyboardDriver.advancedKey.end.summaryTemplate', {
      ms: time,
      down: keyLegend(press) || t('keyboardDriver.advancedKey.end.pressTrigger'),
      up: keyLegend(release) || t('keyboardDriver.advancedKey.end.releaseTrigger'),
    })
    : t(`keyboardDriver.advancedKey.${mode}.thresholdHint`, { ms: time });
  return <p className="ui-help">{text}</p>;
}

/** The editor of the functions that depend on how long a key is held. */
export function TimedContent({ mode }: { mode: TimedMode }) {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  // Only mt names its physical zone; for tgl and end the name stays undefined.
  const { physicalName, slots } = timedModes[mode];
  return (
    <>
      <section className="timed-content">
        <div className="slots">
          <Captioned label={t('keyboardDriver.advancedKey.physicalKey.sectionLabel')} tip={<PhysicalKeyTip />}>
            <PhysicalKeyZone name={physicalName && t(physicalName)} />
          </Captioned>
          {slots.map((slot, at) => <ActionSlot key={at} mode={mode} at={at} slot={slot} />)}
        </div>
        <Time mode={mode} />
      </section>
      <section>
        <BoardKeys onKeyClick={(code) => page.change((editor) => withPickedKey(editor, code))} />
      </section>
    </>
  );
}
