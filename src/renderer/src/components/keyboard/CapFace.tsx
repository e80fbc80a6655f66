/*
 * Draws what stands on a key cap, entirely from its `CapLook` and its width in rem. `CapFace` puts
 * the layers together, and `Legend` picks one of several forms for the face: a cover, an icon with
 * a caption, a drawn symbol or plain text. The width matters because it decides how text is fitted
 * and whether a space bar needs a symbol. Nothing here holds state or handles events.
 */
import { AppWindow, Check, RotateCcw, Space } from 'lucide-react';
import { cn } from '@/components/ui';
import { markOf, type CapLight, type CapLook, type KeyFace } from './capLook';
import { drawnLegends } from './drawnLegends';
import { ModeBadge } from './ModeBadge';
import { captionClass, legendClass, needsLines } from './textFit';

/**
 * Without a colour no inline background is set, which leaves it to the stylesheet.
 */
const colour = (light: CapLight) => (light.color ? `rgb(${light.color.join(' ')})` : undefined);

/** Tells what is selected on a light of any colour. */
const Chosen = () => (
  <span className="chosen">
    <Check size={10} strokeWidth={3.5} />
  </span>
);

function Lights({ lights }: { lights: readonly CapLight[] }) {
  // Half as many columns as lights, rounded up, gives at most two rows: 5 lights make 3 columns,
  // with 3 above and 2 below.
  const columns = { gridTemplateColumns: `repeat(${Math.ceil(lights.length / 2)}, 1fr)` };
  return (
    <span className="lights" style={columns}>
      {lights.map((light, at) => (
        <i
          key={at}
          data-light={at}
          data-selected={light.selected || undefined}
          title={light.title}
          style={{ background: colour(light) }}
        >
          {light.checked && <Chosen />}
        </i>
      ))}
    </span>
  );
}

/** From this width on, in rem, a cap without a legend says "space" by itself. */
const SPACE_BAR = 10;

interface CapFaceProps {
  look: CapLook;
  /** The width of the cap in rem. */
  width: number;
}

function Pictured({ icon: Picture, caption, width }: Extract<KeyFace, { icon: unknown }> & { width: number }) {
  const Drawn = drawnLegends[caption ?? ''];
  return (
    <>
      <span className="legend">
        <Picture size={15} />
      </span>
      {caption && <span className={captionClass(caption, width)}>{Drawn ? <Drawn size={11} /> : caption}</span>}
    </>
  );
}

/**
 * A missing cover gives way to a window icon. The image is not draggable, as the browser would
 * otherwise start its own image drag on it.
 */
const Covered = ({ cover, caption }: Extract<KeyFace, { cover: unknown }>) => (
  <>
    {cover ? <img className="cover" src={cover} alt="" draggable={false} /> : (
      <i className="cover">
        <AppWindow />
      </i>
    )}
    <span className="caption is-name" title={caption}>{caption}</span>
  </>
);

function Legend({ look, width }: CapFaceProps) {
  const { face } = look;
  if (!face) return null;
  if ('cover' in face) return <Covered {...face} />;
  if ('icon' in face) {
    // A figure leaves no room for the picture beside a name of several lines
    const isNamed = look.value !== undefined && !look.quick && needsLines(face.caption ?? '', width);
    // `value` is compared with undefined, so a figure of 0 also takes the room. With `quick` set
    // the picture stays, however long the caption is.
    return isNamed ? <span className="legend is-long">{face.caption}</span> : <Pictured {...face} width={width} />;
  }
  const { text, second } = face;
  // A symbol replaces the whole legend, so a key with a second legend keeps its text.
  const drawn = second ? undefined : drawnLegends[text];
  // The comparison is strict: a space key of 12 rem stays blank, while one of 10 rem or less gets
  // the symbol.
  if (drawn === Space && width > SPACE_BAR) return null;
  if (drawn) return <Pictured icon={drawn} width={width} />;
  return (
    <span className={legendClass(text, width, markOf(look))}>
      {second && <small>{second}</small>}
      {text}
    </span>
  );
}

/**
 * The tick for a selection appears only on a painted cap; other caps show that they are selected
 * through the class that `KeyCap` sets.
 */
function Marks({ modified, armed, calibration, rapidTrigger, corner, paint, selected }: CapLook) {
  return (
    <>
      {paint && selected && <Chosen />}
      {modified && <i className="modified" />}
      {rapidTrigger && <i className="rapid" data-tier={rapidTrigger} />}
      {calibration === 'done' && (
        <span className="mark is-check">
          <Check size={12} strokeWidth={2.75} />
        </span>
      )}
      {armed && (
        <span className="mark is-armed">
          <RotateCcw size={12} strokeWidth={2.75} />
        </span>
      )}
      {corner && (
        <i className={cn('corner', corner.ground)}>
          <corner.icon />
        </i>
      )}
    </>
  );
}

/** The content of a cap: legend at the top left, data at the bottom left, marks at the right. */
export function CapFace({ look, width }: CapFaceProps) {
  return (
    <>
      {look.lights && <Lights lights={look.lights} />}
      <Legend look={look} width={width} />
      {look.advanced && <ModeBadge mode={look.advanced} />}
      <Marks {...look} />
      {look.value !== undefined && <span className="value">{look.value}</span>}
      {look.quick && (
        <span className="quick" data-tier={look.quick.tier}>
          <span title={look.quick.pressTitle}>↓{look.quick.press}</span>
          <br />
          <span title={look.quick.releaseTitle}>↑{look.quick.release}</span>
        </span>
      )}
    </>
  );
}
