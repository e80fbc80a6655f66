/*
 * Fills the page with a notice that no keyboard is connected: a faint pixel background, a
 * glitching headline and a bordered card with the offline text. It takes no props and keeps no
 * state, so whoever renders it decides when it goes.
 */
import { Keyboard, Unplug } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ArcBorder, DeferredPixelBlast, GlitchText } from '@/components/shell';
import './noDevice.css';

/** In place of the device pages while no keyboard is connected. */
export function NoDeviceView() {
  const { t } = useTranslation();
  return (
    <div className="no-device">
      <DeferredPixelBlast colour="var(--primary)" opacity={0.09} />
      <GlitchText every={4000} lasting={120} range={14} still={0}>
        {t('keyboard.noDeviceConnected')}
      </GlitchText>
      <div className="card">
        <ArcBorder colour="var(--primary)" />
        <span className="sign">
          <Keyboard />
        </span>
        <p className="font-mono">
          <Unplug size={14} />
          {t('keyboard.deviceOffline')}
        </p>
      </div>
    </div>
  );
}
