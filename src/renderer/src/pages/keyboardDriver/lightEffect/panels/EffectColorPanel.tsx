import { type KeyboardEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ColourPicker, Field } from '@/components/ui';
import { type EditTarget, editTarget, withTarget } from '@/store/edits';
import { hexToRGB, rgbToHex } from '@shared/keyboard';
import { WhyDimmed } from '../WhyDimmed';
import './effectPanels.css';

type Channel = 'r' | 'g' | 'b';
const channels: readonly Channel[] = ['r', 'g', 'b'];

interface ChannelFieldProps {
  channel: Channel;
  /** Missing until the keyboard has told its colour. */
  value?: number;
  onLeave: (value: number) => void;
}

/**
 * Takes digits as long as they make a byte. Leaving it applies what was typed, and Enter the colour as it is, too; Escape
 * drops that.
 */
function ChannelField({ channel, value, onLeave }: ChannelFieldProps) {
  const [typed, setTyped] = useState<number>();
  /** When it was typed in, or Enter pressed; missing as long as it is only visited. */
  const meant = useRef<EditTarget>(undefined);
  const shown = typed ?? value;
  const type = (input: HTMLInputElement) => {
    const next = parseInt(input.value, 10);
    if (next >= 0 && next <= 255) {
      meant.current = editTarget();
      setTyped(next);
    } else if (!input.value) {
      // It is never empty, but who emptied it wants to begin anew.
      queueMicrotask(() => input.select());
    }
  };
  const drop = () => {
    meant.current = undefined;
    setTyped(undefined);
  };
  const leave = () => {
    const target = meant.current;
    drop();
    if (target !== undefined && shown !== undefined) withTarget(target, () => onLeave(shown));
  };
  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key === 'Escape') drop();
    if (event.key !== 'Enter') return;
    meant.current ??= editTarget();
    leave();
    event.currentTarget.select();
  };
  const name = channel.toUpperCase();
  return (
    <Field mark={<b className={channel} aria-hidden>{name}</b>}>
      <input
        aria-label={name}
        inputMode="numeric"
        autoComplete="off"
        value={shown ?? ''}
        onChange={({ target }) => type(target)}
        onBlur={leave}
        onKeyDown={press}
        onFocus={({ target }) => target.select()}
      />
    </Field>
  );
}

interface EffectColorPanelProps {
  disabled: boolean;
  /** Why it is, where the user can change that. */
  why?: string | false;
  /** "#" and six digits; missing until the keyboard has told it. */
  displayColor?: string;
  quickColors: readonly string[];
  /** Every movement of the picker. */
  onColorChange: (colour: string) => void;
  /** A colour that is meant as it is. */
  onColorChoose: (colour: string) => void;
}

export function EffectColorPanel(props: EffectColorPanelProps) {
  const { disabled, why, displayColor, quickColors, onColorChange, onColorChoose } = props;
  const { t } = useTranslation();
  const title = t('keyboardDriver.lightEffect.params.colorCustom');
  const rgb = displayColor === undefined ? undefined : hexToRGB(displayColor);
  const leave = (channel: Channel) => (value: number) => {
    const next = { r: 0, g: 0, b: 0, ...rgb };
    next[channel] = value;
    onColorChoose(rgbToHex(next.r, next.g, next.b));
  };
  return (
    <WhyDimmed why={why}>
      <section className="effect-colour">
        <div inert={disabled}>
          <h2>{title}</h2>
          <ColourPicker name={title} value={displayColor ?? '#000000'} onChange={onColorChange} />
          <div className="quick-swatches" data-tip-here>
            {quickColors.map((colour) => (
              <button
                key={colour}
                type="button"
                aria-label={`${title} ${colour}`}
                aria-pressed={colour === displayColor}
                style={{ background: colour }}
                onClick={() => onColorChoose(colour)}
              />
            ))}
          </div>
          <div className="channels">
            {channels.map((channel) => (
              <ChannelField key={channel} channel={channel} value={rgb?.[channel]} onLeave={leave(channel)} />
            ))}
          </div>
        </div>
      </section>
    </WhyDimmed>
  );
}
