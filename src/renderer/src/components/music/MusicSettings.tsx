/*
 * Shows the settings for the music lights: a choice of mode, and below it the colours. What is
 * chosen goes straight to the music store and comes back from there through the selectors, so
 * these components keep no state of their own. The heart colour row is mounted only while the mode
 * is 'heartJumping'; its value stays in the store meanwhile.
 */
import { useTranslation } from 'react-i18next';
import { Choices, OptionTile } from '@/components/ui';
import { musicModes } from '@/data/musicModes';
import { hexToRgb } from '@/lib/musicTheme';
import { paramOf, useMusicStore } from '@/store/music';
import { rgbToHex } from '@shared/keyboard';
import { Swatch } from './Swatch';
import { ThemeColors } from './ThemeColors';

function HeartColor() {
  const { t } = useTranslation();
  const stored = useMusicStore((state) => paramOf(state, 'heartColor'));
  const setParam = useMusicStore((state) => state.setParam);
  // Going through numbers and back gives the picker the one form it takes, "#" and six digits, and
  // the label shows the same value in capitals.
  const colour = rgbToHex(...hexToRgb(stored));
  return (
    <div className="heart-colour">
      <div>
        <h4>{t('keyboardDriver.lightEffect.music.heartColor')}</h4>
        <p className="ui-help">{t('keyboardDriver.lightEffect.music.heartColorHint')}</p>
      </div>
      <Swatch
        className="ui-field"
        colour={colour}
        name={t('keyboardDriver.lightEffect.music.heartColor')}
        onChange={(next) => setParam('heartColor', next)}
      >
        {colour.toUpperCase()}
      </Swatch>
    </div>
  );
}

/** How the keyboard shows the music. */
export function MusicSettings() {
  const { t } = useTranslation();
  const musicMode = useMusicStore((state) => state.musicMode);
  const chooseMode = useMusicStore((state) => state.chooseMode);
  // Used both as the visible heading and as the name of the choices, so the two agree.
  const modeTitle = t('keyboardDriver.lightEffect.music.modeSection');
  return (
    <div className="music-settings">
      <section>
        <h3>{modeTitle}</h3>
        <Choices className="modes" name={modeTitle} value={musicMode} onValueChange={chooseMode}>
          {musicModes.map((mode) => (
            <OptionTile key={mode} value={mode}>{t(`keyboardDriver.lightEffect.music.modes.${mode}`)}</OptionTile>
          ))}
        </Choices>
      </section>
      <section>
        <h3>{t('keyboardDriver.lightEffect.music.paramsSection')}</h3>
        <ThemeColors />
        {musicMode === 'heartJumping' && <HeartColor />}
      </section>
    </div>
  );
}
