/*
 * Edits the stroke width, curve and corner radius of a line. The curve property is a boolean or a
 * number, so it feeds both a switch and a slider, and the slider is there only while the switch is
 * on.
 */
import { Switch } from '@/components/ui';
import { texts } from '../texts';
import { PropertyGroup, PropertyRow, SliderWithValue } from './controls';
import type { ShapeFields } from './shapeGroups';

const t = texts.properties;
/**
 * Does not convert: the text "4" gives the fallback, but 0 is kept. The stroke width therefore
 * adds its own "|| 4".
 */
const numberOr = (fallback: number, value: unknown) => (typeof value === 'number' ? value : fallback);

export function LineProperties({ values: { curve, strokeWidth, cornerRadius }, change }: ShapeFields) {
  // A curve of 0 still counts as on, or the slider would vanish when dragged to its lower end. For
  // true the slider shows 0.5. Switching off stores false, so 0.8 comes back as 0.5.
  const isCurved = typeof curve === 'number' || curve === true;
  return (
    <PropertyGroup title={t.line}>
      <PropertyRow label={t.strokeWidth}>
        <SliderWithValue
          name={t.strokeWidth}
          value={numberOr(4, strokeWidth) || 4}
          min={1}
          max={20}
          suffix="px"
          onChange={(next) => change('strokeWidth', next)}
        />
      </PropertyRow>
      <PropertyRow label={t.curve}>
        <span className="toggle">
          <Switch name={t.curve} checked={isCurved} onCheckedChange={(isOn) => change('curve', isOn ? 0.5 : false)} />
          {isCurved ? t.on : t.off}
        </span>
      </PropertyRow>
      {isCurved && (
        <PropertyRow label={t.curvature}>
          <SliderWithValue
            name={t.curvature}
            value={numberOr(0.5, curve)}
            min={0}
            max={1}
            step={0.1}
            formatter={(value) => value.toFixed(1)}
            onChange={(next) => change('curve', next)}
          />
        </PropertyRow>
      )}
      <PropertyRow label={t.cornerRadius}>
        <SliderWithValue
          name={t.cornerRadius}
          value={numberOr(0, cornerRadius)}
          min={0}
          max={20}
          suffix="px"
          onChange={(next) => change('cornerRadius', next)}
        />
      </PropertyRow>
    </PropertyGroup>
  );
}
