/*
 * Switches between the settings panes and the dead zones, which take their place instead of
 * standing beside them. Only the third pane leads to the dead zones, and it is shown for 8k
 * keyboards alone.
 */
import { useState } from 'react';
import { useKeyTravelData } from '../state/KeyTravelData';
import { DeadZonePanel } from './DeadZonePanel';
import { KeyTravelSection } from './KeyTravelSection';
import './keyTravelPanel.css';
import { RTSection } from './RTSection';
import { RtStepSection } from './RtStepSection';

/** All that can be set for the selected keys. */
export function KeyTravelPanel() {
  const { is8kKeyboard } = useKeyTravelData().limits;
  // Kept in this component, so the panel starts with the settings whenever it is mounted anew.
  const [mode, setMode] = useState<'settings' | 'deadzone'>('settings');
  if (mode === 'deadzone') {
    return (
      <div className="travel-panes">
        <DeadZonePanel onBack={() => setMode('settings')} />
      </div>
    );
  }
  return (
    <div className={is8kKeyboard ? 'travel-panes is-three' : 'travel-panes is-two'}>
      <KeyTravelSection />
      <RTSection />
      {is8kKeyboard && <RtStepSection onShowDeadZone={() => setMode('deadzone')} />}
    </div>
  );
}
