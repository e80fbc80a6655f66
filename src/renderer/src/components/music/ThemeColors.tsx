/*
 * Shows the theme gradient as a ramp with a numbered swatch under it for each stop. The store
 * keeps the whole theme as one string, which is parsed at each render; picking a colour writes all
 * stops back as a new string.
 */
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { hexToRgb, parseStoredCustomColors, serializeThemeColor } from '@/lib/musicTheme';
import { paramOf, useMusicStore } from '@/store/music';
import { rgbToHex } from '@shared/keyboard';
import { Swatch } from './Swatch';

/** The seven colours of the gradient from the left edge of the keyboard to the right one. */
export function ThemeColors() {
  const { t } = useTranslation();
  const themeColor = useMusicStore((state) => paramOf(state, 'themeColor'));
  const setParam = useMusicStore((state) => state.setParam);
  const stops = parseStoredCustomColors(themeColor);
  // The ramp sets colour number at to at/6 of the width between two insets of 0.875rem: 0 stands
  // at the left inset, 3 at 50%, 6 at the right inset.
  const colours = stops.map((stop) => rgbToHex(...stop));
  // For change(2, '#ff0000') the third stop becomes 255, 0, 0 and the others are written back as
  // they were parsed.
  const change = (changed: number, colour: string) =>
    setParam('themeColor', serializeThemeColor(stops.map((stop, at) => (at === changed ? hexToRgb(colour) : stop))));
  return (
    <div className="theme-colours">
      <h4>{t('keyboardDriver.lightEffect.music.themeColor')}</h4>
      <div
        className="ramp"
        style={{
          '--stops': colours.map((colour, at) => `${colour} calc(0.875rem + (100% - 1.75rem) * ${at} / 6)`).join(),
        } as CSSProperties}
      />
      <div className="anchors">
        {colours.map((colour, at) => (
          <Swatch
            key={at}
            colour={colour}
            onChange={(next) => change(at, next)}
            name={`${t('keyboardDriver.lightEffect.music.themeColor')} ${at + 1}`}
          >
            {at + 1}
          </Swatch>
        ))}
      </div>
      <p className="ui-help">{t('keyboardDriver.lightEffect.music.themeGradientHint')}</p>
    </div>
  );
}
