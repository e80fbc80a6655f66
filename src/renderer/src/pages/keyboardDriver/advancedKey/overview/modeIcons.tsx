/*
 * Draws the small pictures of the modes and assigns a moving one to each mode. The icons change
 * their state through useBeat, directly or by way of usePresses, and only while they are active.
 * That state reaches the page as props of Cap or as styles and class names of plain elements.
 * Where an icon has a telling pose for people who want no motion, standsStill chooses it as the
 * first state.
 */
import { ArrowDown, ArrowRight, Zap } from 'lucide-react';
import { type CSSProperties, type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { everyFrame, standsStill } from '@/components/shell/decor/frames';
import { cn } from '@/components/ui';
import type { AdvancedMode } from '@shared/keyboard';
import './modeIcons.css';

interface IconProps {
  /** Without it the icon rests. */
  active?: boolean;
}

/** Acts again and again, the first time after one interval. */
function useBeat(active: boolean, milliseconds: number, act: () => void, delay = 0) {
  // The act is a new function at each render. As an effect event it sees the latest props and
  // state, yet stays out of the dependencies, so a redraw does not start the rhythm anew.
  const beat = useEffectEvent(act);
  useEffect(() => {
    if (!active) return undefined;
    // The frames begin only when the timeout fires. Until then the cleanup has this empty function
    // to call.
    let end = () => {};
    const start = setTimeout(() => {
      end = everyFrame(milliseconds, beat);
    }, delay);
    // Ends either phase: the timeout if the delay still runs, the repetition if it has begun.
    return () => {
      clearTimeout(start);
      end();
    };
  }, [active, milliseconds, delay]);
}

/** Pressed now and then, for a moment. `atRest` is how it stands for those who want no motion. */
function usePresses(active: boolean, every: number, lasting: number, { delay = 0, atRest = true } = {}) {
  // Asked once, at the first render; from then on only the beats change it.
  const [isDown, setDown] = useState(() => atRest && standsStill());
  useBeat(active, every, () => {
    setDown(true);
    // The press must last less than the interval to be seen as one: 300 of 2000 ms leave the key
    // up for 1700.
    setTimeout(() => setDown(false), lasting);
  }, delay);
  return isDown;
}

/** The drawings are 46 by 38 pixels large, before the page is zoomed. */
const length = (pixels: number) => `${pixels / 16}rem`;

/**
 * Hidden from screen readers, as an icon says nothing that its surroundings don't put into words:
 * the mode picker labels its buttons itself.
 */
const Picture = ({ children }: { children: ReactNode }) => <span className="mode-icon" aria-hidden>{children}</span>;

interface CapProps {
  x: number;
  y: number;
  size: number;
  isDown: boolean;
  /** It has its colour also while it is not pressed. */
  isLit?: boolean;
  colour: string;
  /**
   * Handed to the styles as --time, next to the colour.
   */
  milliseconds?: number;
  /** On its top. */
  children?: ReactNode;
}

/**
 * Place and size are given in pixels of the drawing and become rem, so a size of 21 is 1.3125rem
 * and follows the root font size. The cap sits 2 pixels lower than its y says. The cast is needed
 * because CSSProperties does not know custom properties.
 */
const Cap = ({ x, y, size, isDown, isLit, colour, milliseconds = 300, children }: CapProps) => (
  <span
    className={cn('cap', isDown && 'is-down', isLit && 'is-lit')}
    style={{
      left: length(x),
      top: length(y + 2),
      width: length(size),
      height: length(size),
      '--colour': colour,
      '--time': `${milliseconds}ms`,
    } as CSSProperties}
  >
    <span className="top">{children}</span>
  </span>
);

const Arrow = () => <ArrowDown size={12} strokeWidth={3} />;
const Bolt = () => <Zap size={10} fill="currentColor" />;

/** Two keys, and the deeper one counts. */
export function RapidKeyIcon({ active = false }: IconProps) {
  const [isDown, setDown] = useState(standsStill);
  useBeat(active, 1500, () => setDown((was) => !was));
  // Both caps share this one state and so move together. While they are up, the child is false,
  // which draws nothing.
  const cap = { y: 7, size: 21, isDown, colour: 'var(--mode-rs)', children: isDown && <Arrow /> };
  return (
    <Picture>
      <Cap {...cap} x={1} />
      <Cap {...cap} x={24} />
    </Picture>
  );
}

/**
 * In milliseconds. It has to stay below the 1500 of the beat, so that both keys are up again
 * before the next one.
 */
const BOTH_DOWN = 300;

interface InstantReleaseIconProps extends IconProps {
  triggerMode?: 'left' | 'right' | 'both';
}

/** Two keys, of which one gives way. */
export function InstantReleaseIcon({ active = false, triggerMode = 'both' }: InstantReleaseIconProps) {
  // At rest the left key is down and the right one has given way.
  const [[left, right], press] = useState<readonly [boolean, boolean]>(() => [standsStill(), false]);
  useBeat(active, 1500, () => {
    // A fixed side gives a number that falls into the same branch each time: 1 is above 0.66, and
    // 0.5 lies between the limits. For both, the random number gives each of the three outcomes
    // about a third of the beats.
    const chance = { left: 1, right: 0.5, both: Math.random() }[triggerMode];
    // The key of the branch changes over and the other one is let go, so two beats in a row for
    // the left press it and lift it again.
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

/**
 * The level is the share of the shaft that is filled: 0.25 moves the bar down by 75% of its own
 * height.
 */
const gauge: Readonly<Record<Stage, { level: number; colour: string }>> = {
  initial: { level: 1, colour: 'var(--mode-dks)' },
  pressed: { level: 0.75, colour: 'var(--mode-rs)' },
  bottom: { level: 0.25, colour: 'var(--mode-socd)' },
  released: { level: 0.5, colour: 'var(--mode-tgl)' },
};

/** How deep a key is, and the four moments of its way. */
export function DynamicKeyTravelIcon({ active = false, currentStage }: IconProps & { currentStage?: Stage }) {
  const [own, setOwn] = useState<Stage>(() => (standsStill() ? 'pressed' : 'initial'));
  // After the last stage (3 + 1) % 4 leads back to the first. A stage given from outside stops
  // this clock and is shown instead of the own one.
  useBeat(active && !currentStage, 700, () => setOwn((was) => STAGES[(STAGES.indexOf(was) + 1) % STAGES.length]));
  const stage = currentStage ?? own;
  const { level, colour } = gauge[stage];
  return (
    <Picture>
      <span className="shaft">
        <i style={{ background: colour, transform: `translateY(${100 - 100 * level}%)` }} />
      </span>
      <span className="dots">
        {STAGES.map((each) => <i key={each} className={each === stage ? 'is-lit' : undefined} />)}
      </span>
    </Picture>
  );
}

type Press = 'click' | 'hold';

interface DualActionKeyIconProps extends IconProps {
  mode?: Press;
  pressDuration?: number;
}

/** One key with two functions. */
export function DualActionKeyIcon({ active = false, mode, pressDuration = 500 }: DualActionKeyIconProps) {
  const [own, setOwn] = useState<Press>(() => (standsStill() ? 'hold' : 'click'));
  // With a given mode the letter stays and the key is not pressed.
  const isMoving = active && !mode;
  const isDown = usePresses(isMoving, 2000, pressDuration);
  // Same interval as the presses, so the letter changes as the key goes down, and C and H take
  // turns every 2 seconds.
  useBeat(isMoving, 2000, () => setOwn((was) => (was === 'click' ? 'hold' : 'click')));
  const isHold = (mode ?? own) === 'hold';
  return (
    <Picture>
      <Cap
        x={11}
        y={6}
        size={24}
        isDown={isDown}
        isLit
        milliseconds={pressDuration}
        colour={isHold ? 'var(--mode-mt)' : 'var(--family-cyan)'}
      >
        {isHold ? 'H' : 'C'}
      </Cap>
    </Picture>
  );
}

type Repeat = 'normal' | 'auto';

/** A key that goes on by itself, and the bar that says so. */
export function ToggleKeyIcon({ active = false, initialMode = 'normal' }: IconProps & { initialMode?: Repeat }) {
  // Only the start: a later change of the prop does not reach the state.
  const [mode, setMode] = useState(initialMode);
  // Twice the interval of the presses, so each mode lasts for about two of them.
  useBeat(active, 3000, () => setMode((was) => (was === 'auto' ? 'normal' : 'auto')));
  const isDown = usePresses(active, 1500, 200, { atRest: false });
  const isAuto = mode === 'auto';
  return (
    <Picture>
      <Cap
        x={11}
        y={3}
        size={24}
        isDown={isDown}
        isLit
        milliseconds={200}
        colour={isAuto ? 'var(--mode-tgl)' : 'var(--mode-dks)'}
      >
        {isAuto ? 'A' : 'N'}
      </Cap>
      {isAuto && <i className="repeats" />}
    </Picture>
  );
}

/** One key, and another one when it is let go. */
export function ReleaseTriggerIcon({ active = false }: IconProps) {
  const first = usePresses(active, 2000, 300, { atRest: false });
  // Runs a second behind the first key: that one is down from 2000 to 2300 ms, this one from 3000
  // to 3300. At rest only this one is pressed, which shows the moment after the release.
  const second = usePresses(active, 2000, 300, { delay: 1000 });
  const cap = { y: 8, size: 17, colour: 'var(--mode-end)' };
  return (
    <Picture>
      <Cap {...cap} x={1} isDown={first} />
      <ArrowRight className="then" size={10} strokeWidth={3} />
      <Cap {...cap} x={28} isDown={second}>
        <Bolt />
      </Cap>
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
