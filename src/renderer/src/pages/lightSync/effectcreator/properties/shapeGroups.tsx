/*
 * Supplies the accessors that property groups work with, and the groups themselves except those
 * for corners and lines. fieldsOf builds the accessors from the panel's current values and its
 * change function. A group reads through them with a fallback for what is missing, and each edit
 * goes back through change. The groups keep no state, so a new value shows once the panel renders
 * them again.
 */
import type { ShapeProperties } from '@/data/materials';
import { texts } from '../texts';
import { PropertyGroup, PropertyRow, SliderWithValue } from './controls';

const t = texts.properties;
const oneDecimal = (value: number) => value.toFixed(1);
/**
 * The star's inner radius moves in steps of 0.01: its fallback 0.382 reads 0.38 here, where one
 * decimal would show 0.4.
 */
const twoDecimals = (value: number) => value.toFixed(2);

/** How a group reads the properties of its shape and changes them. */
export interface ShapeFields {
  values: ShapeProperties;
  /**
   * Keys are plain strings, so a misspelt one is not caught by the compiler.
   */
  change(key: string, value: unknown): void;
  number(key: string, fallback: number): number;
  /** For what cannot be nothing. */
  size(key: string, fallback: number): number;
  /** What a control needs of the property that it shows. */
  slider(key: string, value: number): { value: number; onChange(next: number): void };
  /** Whether corners are rounded one by one. */
  isMixed: boolean;
  setIsMixed(isMixed: boolean): void;
}

export function fieldsOf(given: Pick<ShapeFields, 'values' | 'change' | 'isMixed' | 'setIsMixed'>): ShapeFields {
  const { values, change } = given;
  // A stored 0 is kept, as an opacity of 0 must be. The fallback stands in only for what is not a
  // number, including numbers held as text.
  const number = (key: string, fallback: number) => (typeof values[key] === 'number' ? values[key] : fallback);
  return {
    ...given,
    number,
    // Treats 0 like a missing value: size('sides', 6) gives 6 for both, where number would return
    // the 0.
    size: (key, fallback) => number(key, fallback) || fallback,
    // Made to be spread into a control. It stores what the control reports unchanged, so groups
    // that need whole numbers write their own onChange.
    slider: (key, value) => ({ value, onChange: (next) => change(key, next) }),
  };
}

/**
 * The fallbacks are only shown; nothing is stored until a control is used. Opacity is kept from 0
 * to 1 but shown times 100, so typing 50 stores 0.5. A typed scale of 0 is raised to 0.1.
 */
export const TransformGroup = ({ number, slider }: ShapeFields) => (
  <PropertyGroup title={t.transform}>
    <PropertyRow label={t.rotation}>
      <SliderWithValue name={t.rotation} {...slider('rotation', number('rotation', 0))} min={0} max={360} suffix="°" />
    </PropertyRow>
    <PropertyRow label={t.scale}>
      <SliderWithValue
        name={t.scale}
        {...slider('scale', number('scale', 1))}
        min={0.1}
        max={10}
        step={0.1}
        suffix="x"
        formatter={oneDecimal}
      />
    </PropertyRow>
    <PropertyRow label={t.opacity}>
      <SliderWithValue
        name={t.opacity}
        {...slider('opacity', number('opacity', 1))}
        min={0}
        max={1}
        step={0.1}
        suffix="%"
        unitsShown={100}
      />
    </PropertyRow>
  </PropertyGroup>
);

/**
 * A shape without angles shows -180 and 180, which together span the full 360 degrees. The inner
 * radius runs from 0 to 1 and is not in pixels.
 */
export const EllipseGroup = ({ number, slider }: ShapeFields) => (
  <PropertyGroup title={t.ellipse}>
    <PropertyRow label={t.startAngle}>
      <SliderWithValue
        name={t.startAngle}
        {...slider('startAngle', number('startAngle', -180))}
        min={-180}
        max={180}
        suffix="°"
      />
    </PropertyRow>
    <PropertyRow label={t.endAngle}>
      <SliderWithValue
        name={t.endAngle}
        {...slider('endAngle', number('endAngle', 180))}
        min={-180}
        max={180}
        suffix="°"
      />
    </PropertyRow>
    <PropertyRow label={t.innerRadius}>
      <SliderWithValue
        name={t.innerRadius}
        {...slider('innerRadius', number('innerRadius', 0))}
        min={0}
        max={1}
        step={0.1}
        formatter={oneDecimal}
      />
    </PropertyRow>
  </PropertyGroup>
);

/**
 * A typed number may have decimals: 5.6 is stored as 6. The control has already brought it between
 * 3 and 12, so rounding cannot leave that range.
 */
export const PolygonGroup = ({ size, change }: ShapeFields) => (
  <PropertyGroup title={t.polygon}>
    <PropertyRow label={t.sides}>
      <SliderWithValue
        name={t.sides}
        value={size('sides', 6)}
        onChange={(sides) => change('sides', Math.round(sides))}
        min={3}
        max={12}
      />
    </PropertyRow>
  </PropertyGroup>
);

export function StarGroup({ values, number, size, slider, change }: ShapeFields) {
  // A star has a single radius slider. Of a list such as 8, 4, 4, 4 it shows the first, 8, and
  // moving the slider replaces the list with one number. An empty list shows 0.
  const radius = Array.isArray(values.cornerRadius) ? Number(values.cornerRadius[0]) || 0 : number('cornerRadius', 0);
  return (
    <PropertyGroup title={t.star}>
      <PropertyRow label={t.points}>
        <SliderWithValue
          name={t.points}
          value={size('corners', 5)}
          onChange={(corners) => change('corners', Math.round(corners))}
          min={3}
          max={12}
        />
      </PropertyRow>
      <PropertyRow label={t.innerReach}>
        <SliderWithValue
          name={t.innerReach}
          {...slider('innerRadius', number('innerRadius', 0.382))}
          min={0}
          max={1}
          step={0.01}
          formatter={twoDecimals}
        />
      </PropertyRow>
      <PropertyRow label={t.cornerRadius}>
        <SliderWithValue name={t.cornerRadius} {...slider('cornerRadius', radius)} min={0} max={50} suffix="px" />
      </PropertyRow>
    </PropertyGroup>
  );
}

/**
 * Every keystroke is passed on, so the editor also receives paths that are only half written. A
 * value that is not text leaves the field blank, with the placeholder showing.
 */
export const PathGroup = ({ values, change }: ShapeFields) => (
  <PropertyGroup title={t.path}>
    <textarea
      aria-label={t.path}
      spellCheck={false}
      rows={5}
      placeholder={t.pathHint}
      value={typeof values.path === 'string' ? values.path : ''}
      onChange={({ target }) => change('path', target.value)}
    />
  </PropertyGroup>
);
