/*
 * Draws the editor for a key with up to four actions set by travel depth: the physical key, the
 * depth of each stage, four action rows and a board to pick keys from. The parts keep no state of
 * their own; they read the open editor through useEditor and write through the page. A row number
 * is at once the index into the editor's keys and marks, the target chosen by a click, and the
 * data of the drop zone. Stages run across each row, from 0 to 3.
 */
import { ArrowDown, ArrowUp } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { BoardKeys, KeyDropZone } from '@/components/keyboard';
import { cn, NumberField } from '@/components/ui';
import { useDeviceInfoStore } from '@/store/activeDevice';
import type { DksStage } from '@shared/keyboard';
import { travelLimits } from '@shared/keyboard';
import { pointsOf, withPickedKey, withPoint } from '../state/editor';
import { useAdvancedKeyPage, useEditor } from '../state/page';
import { DKSCircleSlider } from './DKSCircleSlider';
import { PhysicalKeyTitle, PhysicalKeyZone } from './PhysicalKeyZone';
import './dksContent.css';

const stages: readonly DksStage[] = [0, 1, 2, 3];
/** The point of each stage: the shallow one or the deep one. */
const pointOfStage = [0, 1, 1, 0] as const;

const useStageNames = () => useTranslation().t('keyboardDriver.advancedKey.dks.rowLabels', { returnObjects: true });

/** How deep the key is at each stage. The first and the last are one point, and so are those between. */
function TravelPoints() {
  const page = useAdvancedKeyPage();
  const names = useStageNames();
  const info = useDeviceInfoStore((state) => state.deviceInfoData);
  // While the editor has no points of its own, the fields show those that pointsOf yields for an
  // empty editor on this device. Showing them stores nothing; only a commit does.
  const points = useEditor((editor) => editor.points) ?? pointsOf({}, info);
  const { prMin, prMax } = travelLimits(info);
  // Stages 0 and 3 both write point 0, and stages 1 and 2 both write point 1. A value committed in
  // the field of stage 3 therefore also changes the field of stage 0.
  const commit = (at: 0 | 1, value: number) =>
    page.change((editor) => ({ ...editor, points: withPoint(pointsOf(editor, info), at, value, [prMin, prMax]) }));
  return (
    <div className="points">
      <svg viewBox="0 0 300 16" preserveAspectRatio="none" aria-hidden>
        <path d="M0 2H12C60 2 66 14 106 14H194C234 14 240 2 288 2H300" />
      </svg>
      {stages.map((stage) => (
        <span key={stage} className="point">
          {stage < 2 ? <ArrowDown size={14} /> : <ArrowUp size={14} />}
          <NumberField
            name={names[stage]}
            size="sm"
            unit="mm"
            min={prMin}
            max={prMax}
            step={info.keyStepMarker}
            value={points[pointOfStage[stage]]}
            onValueCommit={(value) => commit(pointOfStage[stage], value)}
          />
        </span>
      ))}
    </div>
  );
}

/** One action, and when it is pressed. */
function ActionRow({ row }: { row: number }) {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const names = useStageNames();
  const code = useEditor((editor) => editor.keys[row]);
  // A click on an empty zone makes its row the target. A filled zone gets no click handler.
  const isNext = useEditor((editor) => editor.target === row);
  // A key without marks turns the strip idle and adds a note. Without a key the strip is free
  // instead, whatever its marks.
  const acts = useEditor((editor) => editor.marks[row].length > 0);
  return (
    <>
      <KeyDropZone
        keyCode={code}
        next={isNext}
        onClick={code ? undefined : () => page.choose(row)}
        dropZoneLabel={t('keyboardDriver.advancedKey.dks.dropZoneTemplate', { n: row + 1, stage: names[row] })}
        dropTarget={{ id: `advanced-drop-dks-${row}`, data: row }}
        onClear={() => page.clear(row)}
      />
      <div className={cn('strip', !code && 'is-free', code && !acts && 'is-idle')}>
        {stages.map((stage) => <DKSCircleSlider key={stage} row={row} stage={stage} names={names} />)}
        {code && !acts && <small>{t('keyboardDriver.advancedKey.dks.idleRow')}</small>}
      </div>
    </>
  );
}

/** The editor of a key that does up to four things, by how deep it is. */
export function DKSContent() {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  return (
    <>
      <section className="dks-content">
        <PhysicalKeyTitle />
        <PhysicalKeyZone name={t('keyboardDriver.advancedKey.dks.physicalDropZone')} />
        <TravelPoints />
        {stages.map((row) => <ActionRow key={row} row={row} />)}
      </section>
      <section>
        <BoardKeys onKeyClick={(code) => page.change((editor) => withPickedKey(editor, code))} />
      </section>
    </>
  );
}
