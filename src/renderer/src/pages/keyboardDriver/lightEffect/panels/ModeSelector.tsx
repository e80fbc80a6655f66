/*
 * Sorts the effects of a light into the groups of `lightType` and draws a tile for each. Clicks
 * are taken from the tiles themselves, while the change handler of `Choices` does nothing, so that
 * a click on the highlighted effect is reported too. No state is kept here: both the highlight and
 * the mark for a pending effect follow the props.
 */
import { type CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { Choices, cn, OptionTile } from '@/components/ui';
import type { LightEffectEntry } from '@/data/deviceConfig';
import { lightType } from '../lightTables';
import { LocalizedLabel } from '../LocalizedLabel';
import './modeSelector.css';

interface ModeSelectorProps {
  effects: readonly LightEffectEntry[];
  /** The effect that is highlighted. */
  value: number;
  /** The effect that was clicked and is on its way. */
  waiting: number;
  /** Called for the highlighted effect too. */
  onModeClick: (value: number) => void;
  /** The effects come in one after another. */
  arriving?: boolean;
}

/** The effects of one light, by their groups. */
export function ModeSelector({ effects, value, waiting, onModeClick, arriving }: ModeSelectorProps) {
  const { t } = useTranslation();
  // Keeps the order of `lightType`, and within a group that of `effects`. An entry whose `type`
  // matches no group isn't shown, and a group without entries gets no heading. `--place` starts at
  // 0 again in each group.
  const groups = lightType.map((group) => ({ ...group, entries: effects.filter(({ type }) => type === group.value) }));
  const title = t('keyboardDriver.lightEffect.mode.sectionTitle');
  return (
    <Choices
      name={title}
      value={value}
      onValueChange={() => {}}
      className={cn('mode-selector', arriving && 'is-arriving')}
    >
      <h2>{title}</h2>
      {groups.filter(({ entries }) => entries.length).map(({ label, entries }) => (
        <section key={label}>
          <h3>
            <LocalizedLabel text={label} />
          </h3>
          <div className="modes">
            {entries.map((effect, at) => (
              <OptionTile
                key={effect.value}
                value={effect.value}
                onClick={() => onModeClick(effect.value)}
                data-on-its-way={effect.value === waiting && waiting !== value ? '' : undefined}
                style={{ '--place': at } as CSSProperties}
              >
                <LocalizedLabel text={effect.label} />
              </OptionTile>
            ))}
          </div>
        </section>
      ))}
    </Choices>
  );
}
