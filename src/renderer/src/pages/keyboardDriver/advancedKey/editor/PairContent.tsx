/*
 * Draws the editor for two keys that affect each other: a zone for each key and, for socd alone,
 * the choice of which one has priority. Zones and radio buttons hold nothing themselves; they read
 * the open editor and write back through the page.
 */
import { Info } from 'lucide-react';
import { RadioGroup } from 'radix-ui';
import { useTranslation } from 'react-i18next';
import { KeyDropZone, useLegends } from '@/components/keyboard';
import { Tooltip } from '@/components/ui';
import { useAdvancedKeyPage, useEditor } from '../state/page';
import { PhysicalKeyTitle } from './PhysicalKeyZone';
import './pairContent.css';

type PairMode = 'socd' | 'rs';

function PairZone({ mode, at }: { mode: PairMode; at: 0 | 1 }) {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const code = useEditor((editor) => editor.keys[at]);
  // A filled zone is not shown as next even while it is the target. A click still makes it the
  // target, so its key can be replaced.
  const isNext = useEditor((editor) => editor.target === at) && !code;
  // The text keys count from 1, the editor's keys from 0: in mode rs, place 1 uses rsDropZone2.
  const number = at === 0 ? 1 : 2;
  return (
    <KeyDropZone
      label={t(`keyboardDriver.advancedKey.rsSocdKeys.key${number}`)}
      keyCode={code}
      next={isNext}
      dropZoneLabel={t(`keyboardDriver.advancedKey.rsSocdKeys.${mode}DropZone${number}`)}
      onClick={() => page.choose(at)}
      onClear={() => page.clear(at)}
    />
  );
}

/**
 * The position in this list is the number stored as the priority, so the order must not change.
 * The radio group works with strings: absoluteA is 2 in the editor, "2" in the group, and Number
 * turns it back on a change.
 */
const priorities = ['lastInput', 'mutualCancel', 'absoluteA', 'absoluteB'] as const;

interface PriorityRadioItemProps {
  value: number;
  label: string;
  tip: string;
  /** The key that wins. */
  winner?: string;
}

const PriorityRadioItem = ({ value, label, tip, winner }: PriorityRadioItemProps) => (
  <Tooltip tip={tip}>
    <RadioGroup.Item value={String(value)} className="option">
      <span>{winner ? `${label}（${winner}）` : label}</span>
      <Info size={14} />
    </RadioGroup.Item>
  </Tooltip>
);

/** Which of the two keys acts while both are down. */
function PrioritySetting() {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const { keyLegend } = useLegends();
  const priority = useEditor((editor) => editor.priority);
  const keys = useEditor((editor) => editor.keys);
  const title = t('keyboardDriver.advancedKey.socdPriority.sectionTitle');
  // Lined up with priorities by index. The first two have no fixed winner, so their labels stand
  // alone. The other two name the first or second key, or a placeholder while that key has no
  // legend: priority 2 with the legend A gives the label followed by （A）.
  const winners = [
    undefined,
    undefined,
    keyLegend(keys[0]) || t('keyboardDriver.advancedKey.socdPriority.options.absoluteA.keyPlaceholder'),
    keyLegend(keys[1]) || t('keyboardDriver.advancedKey.socdPriority.options.absoluteB.keyPlaceholder'),
  ];
  return (
    <section className="priority-setting">
      <h2>{title}</h2>
      <p className="ui-help">{t('keyboardDriver.advancedKey.socdPriority.sectionDescription')}</p>
      <RadioGroup.Root
        aria-label={title}
        className="options"
        value={String(priority)}
        onValueChange={(value) => page.change((editor) => ({ ...editor, priority: Number(value) }))}
      >
        {priorities.map((name, value) => (
          <PriorityRadioItem
            key={name}
            value={value}
            winner={winners[value]}
            label={t(`keyboardDriver.advancedKey.socdPriority.options.${name}.label`)}
            tip={t(`keyboardDriver.advancedKey.socdPriority.options.${name}.tooltip`)}
          />
        ))}
      </RadioGroup.Root>
    </section>
  );
}

/** The editor of the functions that settle which of two keys acts. Both are chosen on the keyboard above. */
export function PairContent({ mode }: { mode: PairMode }) {
  return (
    <>
      <section className="pair-content">
        <PhysicalKeyTitle />
        <div>
          <PairZone mode={mode} at={0} />
          <PairZone mode={mode} at={1} />
        </div>
      </section>
      {mode === 'socd' && <PrioritySetting />}
    </>
  );
}
