import { Undo2 } from 'lucide-react';
import { useState } from 'react';
import { Button, ColourField, isColour } from '@/components/ui';
import type { ShapeProperties } from '@/data/materials';
import type { EditorShape } from '../editor';
import { texts } from '../texts';
import { LiveNumber, PropertyGroup, PropertyRow, SliderWithValue } from './controls';
import { CornerRadius } from './CornerRadius';
import { LineProperties } from './LineProperties';
import './propertiesPanel.css';

interface PropertiesPanelProps {
  selectedObject: EditorShape | null;
  /** Read anew whenever something else than this panel has changed them. */
  properties: ShapeProperties | null;
  onUpdateProperty: (key: string, value: unknown) => void;
  onResetProperties?: () => void;
}

const t = texts.properties;
const oneDecimal = (value: number) => value.toFixed(1);
const twoDecimals = (value: number) => value.toFixed(2);

/** Keeps its own copy of what it was given and what it changed since, so that a control shows its value at once. */
export function PropertiesPanel(
  { selectedObject, properties, onUpdateProperty, onResetProperties }: PropertiesPanelProps,
) {
  const [local, setLocal] = useState({ given: properties, values: properties });
  if (local.given !== properties) setLocal({ given: properties, values: properties });
  const values = local.given === properties ? local.values : properties;
  if (!selectedObject || !values) {
    return (
      <div className="properties-panel">
        <header>
          <h2>{t.title}</h2>
        </header>
        <p className="ui-help">{t.empty}</p>
      </div>
    );
  }
  const { id, type } = selectedObject;
  const change = (key: string, value: unknown) => {
    setLocal((now) => ({ ...now, values: { ...now.values, [key]: value } }));
    onUpdateProperty(key, value);
  };
  const number = (key: string, fallback: number) => (typeof values[key] === 'number' ? values[key] : fallback);
  /** For what cannot be nothing. */
  const size = (key: string, fallback: number) => number(key, fallback) || fallback;
  const slider = (key: string, value: number) => ({ value, onChange: (next: number) => change(key, next) });
  /** A line that lies straight has no height to change, and one that stands no width. */
  const side = (key: string, fallback: number) => {
    const isFlat = type === 'line' && values[key] === 0;
    return { ...slider(key, isFlat ? 0 : size(key, fallback)), disabled: isFlat };
  };
  const colour = type === 'line' ? 'stroke' : 'fill';
  const colourLabel = type === 'line' ? t.colour : t.fill;
  const radius = Array.isArray(values.cornerRadius) ? Number(values.cornerRadius[0]) || 0 : number('cornerRadius', 0);

  return (
    <div className="properties-panel" key={id}>
      <header>
        <h2>{t.title}</h2>
        {onResetProperties && (
          <Button look="ghost" size="sm" onClick={onResetProperties}>
            <Undo2 size={14} />
            {t.reset}
          </Button>
        )}
      </header>
      <PropertyGroup title={t.position}>
        <div className="pair">
          <LiveNumber label="X" {...slider('x', number('x', 0))} />
          <LiveNumber label="Y" {...slider('y', number('y', 0))} />
        </div>
      </PropertyGroup>
      <PropertyGroup title={t.transform}>
        <PropertyRow label={t.rotation}>
          <SliderWithValue name={t.rotation} {...slider('rotation', number('rotation', 0))} min={0} max={360}
            suffix="°" />
        </PropertyRow>
        <PropertyRow label={t.scale}>
          <SliderWithValue name={t.scale} {...slider('scale', number('scale', 1))} min={0.1} max={10} step={0.1}
            suffix="x" formatter={oneDecimal} />
        </PropertyRow>
        <PropertyRow label={t.opacity}>
          <SliderWithValue name={t.opacity} {...slider('opacity', number('opacity', 1))} min={0} max={1} step={0.1}
            suffix="%" unitsShown={100} />
        </PropertyRow>
      </PropertyGroup>
      {type !== 'path' && (
        <PropertyGroup title={t.size}>
          <div className="pair">
            <LiveNumber label={t.width} min={1} {...side('width', 100)} />
            <LiveNumber label={t.height} min={1} {...side('height', 80)} />
          </div>
        </PropertyGroup>
      )}
      {type === 'ellipse' && (
        <PropertyGroup title={t.ellipse}>
          <PropertyRow label={t.startAngle}>
            <SliderWithValue name={t.startAngle} {...slider('startAngle', number('startAngle', -180))} min={-180}
              max={180} suffix="°" />
          </PropertyRow>
          <PropertyRow label={t.endAngle}>
            <SliderWithValue name={t.endAngle} {...slider('endAngle', number('endAngle', 180))} min={-180} max={180}
              suffix="°" />
          </PropertyRow>
          <PropertyRow label={t.innerRadius}>
            <SliderWithValue name={t.innerRadius} {...slider('innerRadius', number('innerRadius', 0))} min={0} max={1}
              step={0.1} formatter={oneDecimal} />
          </PropertyRow>
        </PropertyGroup>
      )}
      {type === 'rect' && (
        <CornerRadius given={properties} cornerRadius={values.cornerRadius}
          onChange={(value) => change('cornerRadius', value)} />
      )}
      {type === 'polygon' && (
        <PropertyGroup title={t.polygon}>
          <PropertyRow label={t.sides}>
            <SliderWithValue name={t.sides} value={size('sides', 6)}
              onChange={(sides) => change('sides', Math.round(sides))} min={3} max={12} />
          </PropertyRow>
        </PropertyGroup>
      )}
      {type === 'star' && (
        <PropertyGroup title={t.star}>
          <PropertyRow label={t.points}>
            <SliderWithValue name={t.points} value={size('corners', 5)}
              onChange={(corners) => change('corners', Math.round(corners))} min={3} max={12} />
          </PropertyRow>
          <PropertyRow label={t.innerReach}>
            <SliderWithValue name={t.innerReach} {...slider('innerRadius', number('innerRadius', 0.382))} min={0}
              max={1} step={0.01} formatter={twoDecimals} />
          </PropertyRow>
          <PropertyRow label={t.cornerRadius}>
            <SliderWithValue name={t.cornerRadius} {...slider('cornerRadius', radius)} min={0} max={50} suffix="px" />
          </PropertyRow>
        </PropertyGroup>
      )}
      {type === 'line' && <LineProperties values={values} onChange={change} />}
      {type === 'path' && (
        <PropertyGroup title={t.path}>
          <textarea aria-label={t.path} spellCheck={false} rows={5} placeholder={t.pathHint}
            value={typeof values.path === 'string' ? values.path : ''}
            onChange={({ target }) => change('path', target.value)} />
        </PropertyGroup>
      )}
      <PropertyGroup title={t.appearance}>
        <PropertyRow label={colourLabel}>
          <ColourField name={colourLabel} value={isColour(values[colour]) ? values[colour] : '#ffffff'}
            disabled={type === 'image'} onChange={(next) => change(colour, next)} />
        </PropertyRow>
      </PropertyGroup>
    </div>
  );
}
