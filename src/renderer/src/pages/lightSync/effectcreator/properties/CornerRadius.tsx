/*
 * Edits a corner radius that is stored either as one number or as a list of four. The flag that
 * chooses between one slider and four belongs to the panel, which sets it through isMixedIn
 * whenever it gets new properties. Both forms are worked out on each render, so a switch of mode
 * can write the other one at once.
 */
import { Grid2x2, Square } from 'lucide-react';
import { Button } from '@/components/ui';
import type { ShapeProperties } from '@/data/materials';
import { texts } from '../texts';
import { PropertyGroup, PropertyRow, SliderWithValue } from './controls';
import type { ShapeFields } from './shapeGroups';

const t = texts.properties;

/** Four equal radii are one; a single number says nothing. */
export const isMixedIn = (given: ShapeProperties | null, otherwise: boolean) =>
  Array.isArray(given?.cornerRadius) ? new Set(given.cornerRadius).size > 1 : otherwise;

/** One radius, or four from the top left corner clockwise. */
export function CornerRadius({ values: { cornerRadius }, change, isMixed, setIsMixed }: ShapeFields) {
  const onChange = (next: number | number[]) => change('cornerRadius', next);
  const list = Array.isArray(cornerRadius) ? cornerRadius.map(Number) : null;
  // The radii 10, 20, 30, 40 give 25, their mean. A missing radius gives 0.
  const unified = list ? list.reduce((sum, radius) => sum + radius, 0) / list.length : Number(cornerRadius) || 0;
  // A list of any other length is not used corner by corner: all four then start from the unified
  // value.
  const mixed = list?.length === 4 ? list : new Array<number>(4).fill(unified);
  const switchMode = () => {
    setIsMixed(!isMixed);
    // Here isMixed is still the mode being left. Going to one radius turns 10, 20, 30, 40 into 25,
    // and going back gives four times 25, not the old corners.
    onChange(isMixed ? unified : new Array<number>(4).fill(unified));
  };
  const radius = { min: 0, max: 50, suffix: 'px' };
  return (
    <PropertyGroup title={t.cornerRadius}>
      <div className="mode">
        {isMixed ? t.mixed : t.unified}
        <Button look="ghost" size="sm" onClick={switchMode}>
          {isMixed ? <Grid2x2 size={14} /> : <Square size={14} />}
          {isMixed ? t.toUnified : t.toMixed}
        </Button>
      </div>
      {isMixed
        ? t.corners.map((corner, at) => (
          <PropertyRow key={corner} label={corner}>
            <SliderWithValue
              name={corner}
              value={mixed[at]}
              {...radius}
              onChange={(next) => onChange(mixed.with(at, next))}
            />
          </PropertyRow>
        ))
        : (
          <PropertyRow label={t.radius}>
            <SliderWithValue name={t.radius} value={unified} {...radius} onChange={onChange} />
          </PropertyRow>
        )}
    </PropertyGroup>
  );
}
