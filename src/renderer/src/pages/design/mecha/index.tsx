import { ChevronRight, Crosshair, Plug, Power } from 'lucide-react';
import type { ReactNode } from 'react';
import { KeyboardOrthoFront, KeyboardOrthoSide, KeyboardOrthoTop } from './drawings';
import { ModuleCard, MODULES } from './ModuleCard';
import { Crosses, Divider, Panel, ReadoutSmall, Sep, Spec, StatusPill } from './parts';
import { type Telemetry, useTelemetry } from './useTelemetry';
import './mecha.css';

/** Shows a look, an industrial drawing, on a control deck in which all is made up. Nothing here does anything. */
export default function MechaDemoPage() {
  const telemetry = useTelemetry();
  return (
    <div className="mecha-root">
      <main>
        <Header {...telemetry} />
        <Divider>SECTION 01 / ACTIVE DEVICE</Divider>
        <div className="mch-device">
          <Views />
          <DataSheet {...telemetry} />
        </div>
        <Divider>SECTION 02 / MODULES</Divider>
        <div className="mch-modules">
          {MODULES.map((entry, index) => <ModuleCard key={entry.code} entry={entry} index={index} />)}
        </div>
        <footer className="mch-footer">
          <span>DWG. LMV-CD-0104</span>│<span>REV.03</span>│<span>SHEET 01 / 04</span>
          <b>● LUMIVANE ENG.</b>│<span>NOT TO SCALE · CONFIDENTIAL</span>
        </footer>
      </main>
    </div>
  );
}

const Header = ({ clock, poll, lat, pwr }: Telemetry) => (
  <header className="mch-header mch-arrives">
    <Panel className="mch-brand">
      <span className="mch-tile">
        <Crosshair size={20} />
      </span>
      <div>
        <h1 className="mch-display">
          LUMIVANE <i>·</i> CONTROL DECK
        </h1>
        <p>PERIPHERAL CONFIGURATION SUITE / BUILD 1.0.13 / OS-WIN</p>
      </div>
    </Panel>
    <Panel className="mch-readouts">
      <ReadoutSmall label="POLL" value={poll} unit="HZ" tone="cyan" />
      <Sep />
      <ReadoutSmall label="LATCY" value={lat.toFixed(2)} unit="MS" tone="amber" />
      <Sep />
      <ReadoutSmall label="PWR" value={pwr} unit="%" tone="cyan" />
    </Panel>
    <Panel className="mch-readouts">
      <div className="mch-readout is-amber">
        <span>LOCAL TIME</span>
        <b className="clock">{clock}</b>
      </div>
    </Panel>
  </header>
);

const View = ({ label, scale, children }: { label: string; scale?: string; children: ReactNode }) => (
  <div className="mch-view">
    <span>{label}</span>
    {scale && <span>{scale}</span>}
    {children}
  </div>
);

const Views = () => (
  <Panel
    className="mch-arrives"
    code="UNIT-01"
    title="Tollex / MAGNETIC AXIS"
    state="active"
    rev="03"
    rightSlot={
      <>
        <StatusPill>USB-C</StatusPill>
        <StatusPill variant="live">ONLINE</StatusPill>
      </>
    }
  >
    <div className="mch-views">
      <View label="VIEW · TOP / Z+" scale="SCALE 1:4 · A4-LAND">
        <Crosses />
        <KeyboardOrthoTop height={108} />
      </View>
      <View label="VIEW · SIDE">
        <KeyboardOrthoSide />
      </View>
      <View label="VIEW · FRONT">
        <KeyboardOrthoFront />
      </View>
    </div>
  </Panel>
);

const DataSheet = ({ poll, lat, pwr }: Telemetry) => (
  <Panel className="mch-arrives" code="DAT-01" title="UNIT TELEMETRY" rev="03">
    <div className="mch-sheet">
      <p className="mch-serial">
        <span>SERIAL</span>LMV-68HE-0417-A
      </p>
      <Spec k="POLL RATE" v={poll.toLocaleString()} unit="HZ" />
      <Spec k="LATENCY" v={lat.toFixed(2)} unit="MS" />
      <Spec k="KEY COUNT" v={68} />
      <Spec k="SWITCH" v="MAGN. HE" />
      <Spec k="ACTUATION" v="0.10–4.00" unit="MM" />
      <Spec k="FIRMWARE" v="v3.1.4" />
      <Spec k="POWER" v={pwr} unit="% / 5V" />
      <div className="mch-buttons">
        <button type="button" className="mch-button is-filled">
          <Plug size={14} />ENGAGE<ChevronRight size={14} />
        </button>
        <button type="button" className="mch-button">
          <Power size={14} />SWITCH
        </button>
      </div>
    </div>
  </Panel>
);
