import { Undo2 } from 'lucide-react';
import { useState } from 'react';
import { Button, ColourField, isColour } from '@/components/ui';
import type { ShapeProperties } from '@/data/materials';
import type { EditorShape } from '../editor';
import { texts } from '../texts';
import { LiveNumber, PropertyGroup, PropertyRow } from './controls';
import { CornerRadius, isMixedIn } from './CornerRadius';
import { LineProperties } from './LineProperties';
import { EllipseGroup, fieldsOf, PathGroup, PolygonGroup, StarGroup, TransformGroup } from './shapeGroups';
import './propertiesPanel.css';

interface PropertiesPanelProps {
  selectedObject: EditorShape | null;
  /** Read anew whenever something else than this panel has changed them. */
  properties: ShapeProperties | null;
  /** Gives what has changed beside it. */
  onUpdateProperty: (key: string, value: unknown) => ShapeProperties;
  onResetProperties?: () => void;
}

const t = texts.properties;

/** Keeps its own copy of what it was given and what it changed since, so that a control shows its value at once. */
export function PropertiesPanel(
  { selectedObject, properties, onUpdateProperty, onResetProperties }: PropertiesPanelProps,
) {
  const [local, setLocal] = useState({ given: properties, values: properties });
  /** Stays from one shape to the next. */
  const [isMixed, setIsMixed] = useState(isMixedIn(properties, false));
  if (local.given !== properties) {
    setLocal({ given: properties, values: properties });
    setIsMixed(isMixedIn(properties, isMixed));
  }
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
    const others = onUpdateProperty(key, value);
    setLocal((now) => ({ ...now, values: { ...now.values, ...others, [key]: value } }));
  };
  const fields = fieldsOf(values, change);
  const { number, size, slider } = fields;
  /** A line that lies straight has no height to change, and one that stands no width. */
  const side = (key: string, fallback: number) => {
    const isFlat = type === 'line' && values[key] === 0;
    return { ...slider(key, isFlat ? 0 : size(key, fallback)), disabled: isFlat };
  };
  const colour = type === 'line' ? 'stroke' : 'fill';
  const colourLabel = type === 'line' ? t.colour : t.fill;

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
      <TransformGroup {...fields} />
      {type !== 'path' && (
        <PropertyGroup title={t.size}>
          <div className="pair">
            <LiveNumber label={t.width} min={1} {...side('width', 100)} />
            <LiveNumber label={t.height} min={1} {...side('height', 80)} />
          </div>
        </PropertyGroup>
      )}
      {type === 'ellipse' && <EllipseGroup {...fields} />}
      {type === 'rect' && (
        <CornerRadius
          cornerRadius={values.cornerRadius}
          isMixed={isMixed}
          onMixedChange={setIsMixed}
          onChange={(value) => change('cornerRadius', value)}
        />
      )}
      {type === 'polygon' && <PolygonGroup {...fields} />}
      {type === 'star' && <StarGroup {...fields} />}
      {type === 'line' && <LineProperties values={values} onChange={change} />}
      {type === 'path' && <PathGroup {...fields} />}
      <PropertyGroup title={t.appearance}>
        <PropertyRow label={colourLabel}>
          <ColourField
            name={colourLabel}
            value={isColour(values[colour]) ? values[colour] : '#ffffff'}
            disabled={type === 'image'}
            onChange={(next) => change(colour, next)}
          />
        </PropertyRow>
      </PropertyGroup>
    </div>
  );
}
