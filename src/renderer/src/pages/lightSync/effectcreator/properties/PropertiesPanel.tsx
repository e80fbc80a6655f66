/*
 * Shows the properties of the selected shape and passes changes to the editor. A control calls
 * change, which updates the editor first and then lays the new value, with whatever else the
 * editor reports, over a local copy. As soon as the properties prop is another object, that copy
 * is replaced by it. The panels table picks the group, the size fields and the colour property by
 * type, and fieldsOf packs the values and change into the props that the groups share.
 */
import { Undo2 } from 'lucide-react';
import { type ComponentType, useState } from 'react';
import { Button, ColourField, isColour } from '@/components/ui';
import type { ShapeProperties, ShapeType } from '@/data/materials';
import type { EditorShape } from '../editor';
import { texts } from '../texts';
import { LiveNumber, PropertyGroup, PropertyRow } from './controls';
import { CornerRadius, isMixedIn } from './CornerRadius';
import { LineProperties } from './LineProperties';
import {
  EllipseGroup,
  fieldsOf,
  PathGroup,
  PolygonGroup,
  type ShapeFields,
  StarGroup,
  TransformGroup,
} from './shapeGroups';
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

/** What the panel of a type shows besides what all have. */
interface TypePanel {
  /**
   * Null if the type has nothing of its own to edit.
   */
  Group: ComponentType<ShapeFields> | null;
  showsSize: boolean;
  /** The property that holds its colour. */
  colour: 'fill' | 'stroke';
}

/**
 * The Record type demands an entry for each ShapeType, so a new type does not compile until it has
 * one. An image names a colour too, but its colour field is disabled below.
 */
const panels: Readonly<Record<ShapeType, TypePanel>> = {
  rect: { Group: CornerRadius, showsSize: true, colour: 'fill' },
  ellipse: { Group: EllipseGroup, showsSize: true, colour: 'fill' },
  polygon: { Group: PolygonGroup, showsSize: true, colour: 'fill' },
  star: { Group: StarGroup, showsSize: true, colour: 'fill' },
  line: { Group: LineProperties, showsSize: true, colour: 'stroke' },
  path: { Group: PathGroup, showsSize: false, colour: 'fill' },
  image: { Group: null, showsSize: true, colour: 'fill' },
};

/** Keeps its own copy of what it was given and what it changed since, so that a control shows its value at once. */
export function PropertiesPanel(
  { selectedObject, properties, onUpdateProperty, onResetProperties }: PropertiesPanelProps,
) {
  // The object in given is compared by identity and tells which properties the copy in values was
  // made from.
  const [local, setLocal] = useState({ given: properties, values: properties });
  /** Stays from one shape to the next. */
  const [isMixed, setIsMixed] = useState(isMixedIn(properties, false));
  if (local.given !== properties) {
    setLocal({ given: properties, values: properties });
    // With a single number the old mode is passed through, so going from a shape with four
    // different radii to one with a plain number leaves the four sliders showing.
    setIsMixed(isMixedIn(properties, isMixed));
  }
  // In the pass that has just called setLocal, local is still the old state. Without this check
  // the values of one shape would be paired with the type of another.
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
  // The id becomes the key of the panel below, so selecting another shape rebuilds the controls
  // and half-typed text does not carry over.
  const { id, type } = selectedObject;
  const change = (key: string, value: unknown) => {
    const others = onUpdateProperty(key, value);
    // The entered value comes last and wins if the editor reports the same key. Building on the
    // latest state keeps two changes made before the next render.
    setLocal((now) => ({ ...now, values: { ...now.values, ...others, [key]: value } }));
  };
  const fields = fieldsOf({ values, change, isMixed, setIsMixed });
  const { number, size, slider } = fields;
  /** A line that lies straight has no height to change, and one that stands no width. */
  const side = (key: string, fallback: number) => {
    // For a line with height 0, size would fall back to 80 and show a height that the line does
    // not have. Such a side shows 0 and is disabled.
    const isFlat = type === 'line' && values[key] === 0;
    return { ...slider(key, isFlat ? 0 : size(key, fallback)), disabled: isFlat };
  };
  const { Group, showsSize, colour } = panels[type];
  const colourLabel = colour === 'stroke' ? t.colour : t.fill;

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
      {showsSize && (
        <PropertyGroup title={t.size}>
          <div className="pair">
            <LiveNumber label={t.width} min={1} {...side('width', 100)} />
            <LiveNumber label={t.height} min={1} {...side('height', 80)} />
          </div>
        </PropertyGroup>
      )}
      {Group && <Group {...fields} />}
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
