import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { everyFrame, standsStill } from '@/components/shell/decor/frames';
import type { AdvancedMode } from '@shared/keyboard';
import './modeIcons.css';

interface IconProps {
  /** Without it the icon rests. */
  active?: boolean;
}

/** Acts again and again, the first time after one interval. */
function useBeat(active: boolean, milliseconds: number, act: () => void, delay = 0) {
  const beat = useEffectEvent(act);
  useEffect(() => {
    if (!active) return undefined;
    let end = () => {};
    const start = setTimeout(() => { end = everyFrame(milliseconds, beat); }, delay);
    return () => {
      clearTimeout(start);
      end();
    };
  }, [active, milliseconds, delay]);
}

/** Pressed now and then, for a moment. `atRest` is how it stands for those who want no motion. */
function usePresses(active: boolean, every: number, lasting: number, { delay = 0, atRest = true } = {}) {
  const [isDown, setDown] = useState(() => atRest && standsStill());
  useBeat(active, every, () => {
    setDown(true);
    setTimeout(() => setDown(false), lasting);
  }, delay);
  return isDown;
}

const Picture = ({ children }: { children: ReactNode }) =>
  <svg className="mode-icon" viewBox="0 0 46 38" aria-hidden>{children}</svg>;

interface CapProps {
  x: number;
  y: number;
  size: number;
  isDown: boolean;
  /** The colour that it takes on when it is pressed. */
  colour: string;
  milliseconds?: number;
  /** On its top, with the middle at 0, 0. */
  children?: ReactNode;
}

function Cap({ x, y, size, isDown, colour, milliseconds = 300, children }: CapProps) {
  const fill = isDown ? `color-mix(in oklab, ${colour} 40%, var(--cap-top))` : 'var(--cap-top-hover)';
  const middle = (size - 3) / 2;
  return (
    <g transform={`translate(${x} ${y})`}>
      <rect className="skirt" y="2" width={size} height={size} rx="4" />
      <g className="top" style={{ translate: `1.5px ${isDown ? 2.5 : 0.5}px`, transitionDuration: `${milliseconds}ms` }}>
        <rect width={size - 3} height={size - 3} rx="3" style={{ fill, transitionDuration: 'inherit' }} />
        <g transform={`translate(${middle} ${middle})`}>{children}</g>
      </g>
    </g>
  );
}

const Arrow = () => <path className="line" d="M0-3.7v7M-3 0.7 0 3.7 3 0.7" />;
const Bolt = () => <path d="M1-5-4 1h3.2L-1.6 5 4-1H.6z" fill="currentColor" />;

/** Two keys, and the deeper one counts. */
export function RapidKeyIcon({ active = false }: IconProps) {
  const [isDown, setDown] = useState(standsStill);
  useBeat(active, 1500, () => setDown((was) => !was));
  const cap = { y: 7, size: 21, isDown, colour: 'var(--mode-rs)', children: isDown && <Arrow /> };
  return <Picture><Cap {...cap} x={1} /><Cap {...cap} x={24} /></Picture>;
}

const BOTH_DOWN = 300;

/** Two keys, of which one gives way. */
export function InstantReleaseIcon({ active = false, triggerMode = 'both' }: IconProps & { triggerMode?: 'left' | 'right' | 'both' }) {
  const [[left, right], press] = useState<readonly [boolean, boolean]>(() => [standsStill(), false]);
  useBeat(active, 1500, () => {
    const chance = { left: 1, right: 0.5, both: Math.random() }[triggerMode];
    if (chance > 0.66) return press([!left, false]);
    if (chance > 0.33) return press([false, !right]);
    press([true, true]);
    setTimeout(() => press([false, false]), BOTH_DOWN);
  });
  const cap = { y: 7, size: 21, colour: 'var(--mode-socd)' };
  return (
    <Picture>
      <Cap {...cap} x={1} isDown={left}>{left && <Bolt />}</Cap>
      <Cap {...cap} x={24} isDown={right}>{right && <Bolt />}</Cap>
    </Picture>
  );
}

const STAGES = ['initial', 'pressed', 'bottom', 'released'] as const;
type Stage = (typeof STAGES)[number];

const gauge: Readonly<Record<Stage, { level: number; colour: string }>> = {
  initial: { level: 1, colour: 'var(--mode-dks)' },
  pressed: { level: 0.75, colour: 'var(--mode-rs)' },
  bottom: { level: 0.25, colour: 'var(--mode-socd)' },
  released: { level: 0.5, colour: 'var(--mode-tgl)' },
};

/** How deep a key is, and the four moments of its way. */
export function DynamicKeyTravelIcon({ active = false, currentStage }: IconProps & { currentStage?: Stage }) {
  const [own, setOwn] = useState<Stage>(() => (standsStill() ? 'pressed' : 'initial'));
  useBeat(active && !currentStage, 700, () => setOwn((was) => STAGES[(STAGES.indexOf(was) + 1) % STAGES.length]));
  const stage = currentStage ?? own;
  const { level, colour } = gauge[stage];
  return (
    <Picture>
      <rect className="shaft" x="14" y="3" width="10" height="32" rx="5" />
      <rect className="level" x="14.8" y="3.8" width="8.4" height="30.4" rx="4.2"
        style={{ fill: colour, clipPath: `inset(${100 - 100 * level}% 0 0 round 4.2px)` }} />
      {STAGES.map((each, at) => <circle key={each} className={each === stage ? 'is-lit' : 'dot'} cx="32" cy={7 + 8 * at} r="2" />)}
    </Picture>
  );
}

type Press = 'click' | 'hold';

/** One key with two functions. */
export function DualActionKeyIcon({ active = false, mode, pressDuration = 500 }: IconProps & { mode?: Press; pressDuration?: number }) {
  const [own, setOwn] = useState<Press>(() => (standsStill() ? 'hold' : 'click'));
  const isMoving = active && !mode;
  const isDown = usePresses(isMoving, 2000, pressDuration);
  useBeat(isMoving, 2000, () => setOwn((was) => (was === 'click' ? 'hold' : 'click')));
  const isHold = (mode ?? own) === 'hold';
  return (
    <Picture>
      <Cap x={11} y={6} size={24} isDown={isDown} milliseconds={pressDuration} colour={isHold ? 'var(--mode-mt)' : 'var(--family-cyan)'}>
        <text y="4">{isHold ? 'H' : 'C'}</text>
      </Cap>
    </Picture>
  );
}

type Repeat = 'normal' | 'auto';

/** A key that goes on by itself, and the bar that says so. */
export function ToggleKeyIcon({ active = false, initialMode = 'normal' }: IconProps & { initialMode?: Repeat }) {
  const [mode, setMode] = useState(initialMode);
  useBeat(active, 3000, () => setMode((was) => (was === 'auto' ? 'normal' : 'auto')));
  const isDown = usePresses(active, 1500, 200, { atRest: false });
  const isAuto = mode === 'auto';
  return (
    <Picture>
      <Cap x={11} y={3} size={24} isDown={isDown} milliseconds={200} colour={isAuto ? 'var(--mode-tgl)' : 'var(--mode-dks)'}>
        <text y="4">{isAuto ? 'A' : 'N'}</text>
      </Cap>
      {isAuto && <rect x="17" y="32" width="12" height="2.5" rx="1" fill="var(--mode-tgl)" />}
    </Picture>
  );
}

/** One key, and another one when it is let go. */
export function ReleaseTriggerIcon({ active = false }: IconProps) {
  const first = usePresses(active, 2000, 300, { atRest: false });
  const second = usePresses(active, 2000, 300, { delay: 1000 });
  const cap = { y: 8, size: 17, colour: 'var(--mode-end)' };
  return (
    <Picture>
      <Cap {...cap} x={0} isDown={first} />
      <path className="line" d="M20 18.5h6M23.6 15.6l3 2.9-3 2.9" />
      <Cap {...cap} x={29} isDown={second}><Bolt /></Cap>
    </Picture>
  );
}

/** In the order in which the modes are offered. */
export const modeIcons: Readonly<Partial<Record<AdvancedMode, ReactNode>>> = {
  rs: <RapidKeyIcon active />,
  socd: <InstantReleaseIcon active />,
  dks: <DynamicKeyTravelIcon active />,
  mt: <DualActionKeyIcon active />,
  tgl: <ToggleKeyIcon active initialMode="auto" />,
  end: <ReleaseTriggerIcon active />,
};
