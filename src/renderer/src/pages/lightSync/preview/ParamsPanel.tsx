/*
 * Draws one control for each parameter of the preset that plays, chosen by the parameter's type.
 * Values come from the preview's store, with the parameter's default where the store has none. The
 * panel holds no values itself: a change goes up through `onChange` as an object with just the
 * changed key, and a reset sends the defaults of all keys together.
 */
import { useStore } from 'zustand';
import { Button, Checkbox, cn, ColourField, isColour, Select, Setting, Slider } from '@/components/ui';
import type { ParamValue, PresetParam, PresetParams } from '@/data/presets';
import type { MaterialPreviewModel } from './engine';
import './paramsPanel.css';
import { texts } from './texts';

interface ParamProps {
  param: PresetParam;
  value: ParamValue;
  onChange: (value: ParamValue) => void;
}

/**
 * Undefined, 0, NaN, negative and infinite values give way to `otherwise`: a step of 0.5 stays
 * 0.5, while 0 or -2 becomes 1.
 */
const positive = (value: number | undefined, otherwise: number) =>
  value && value > 0 && Number.isFinite(value) ? value : otherwise;

/**
 * A min of 200 without a max would run from 200 down to 100; the larger of the two is taken as the
 * end, so the range is 200 to 200.
 */
function NumberParam({ param: { name, min = 0, max = 100, step }, value, onChange }: ParamProps) {
  // '12' becomes 12; what is no number, such as 'abc', becomes 0, so the slider never gets NaN.
  const number = Number(value) || 0;
  return (
    <div className="number">
      <span>{name}</span>
      <output>{number}</output>
      <Slider
        name={name}
        value={number}
        min={min}
        max={Math.max(min, max)}
        step={positive(step, 1)}
        onValueChange={onChange}
        onValueCommit={() => {}}
      />
    </div>
  );
}

function Param(props: ParamProps) {
  const { param: { name, type, options }, value, onChange } = props;
  switch (type) {
    case 'number':
      return <NumberParam {...props} />;
    case 'color':
      return (
        <div className="colour">
          <span>{name}</span>
          <ColourField name={name} value={isColour(value) ? value : '#000000'} onChange={onChange} />
        </div>
      );
    case 'boolean':
      return (
        <label>
          <Checkbox checked={Boolean(value)} onCheckedChange={onChange} />
          {name}
        </label>
      );
    // Without options there is nothing to choose from, and the name stands alone.
    case 'select':
      return options
        ? (
          <Setting label={name}>
            <Select size="sm" value={value} options={options} onValueChange={onChange} />
          </Setting>
        )
        : <span>{name}</span>;
  }
}

interface ParamsPanelProps {
  preview: MaterialPreviewModel;
  /** Only the user's own presets can be tuned. */
  isLocked: boolean;
  onChange: (changes: PresetParams) => void;
}

/** The parameters of the preset that plays; absent when there are none. */
export function ParamsPanel({ preview, isLocked, onChange }: ParamsPanelProps) {
  const preset = useStore(preview.store, (state) => state.currentPreset);
  const values = useStore(preview.store, (state) => state.presetParams);
  // Covers both no preset and an empty list. It has to follow the two hooks, which must run on
  // every render.
  if (!preset?.params.length) return null;
  // Parameters a and b with the defaults 1 and true go up as { a: 1, b: true } in a single call.
  const reset = () => onChange(Object.fromEntries(preset.params.map((param) => [param.key, param.default])));
  return (
    <aside className="preset-params">
      {isLocked && <p className="ui-help">{texts.params.locked}</p>}
      <section className={cn(isLocked && 'is-locked')} inert={isLocked}>
        <header>
          <h2>{texts.params.title}</h2>
          <Button look="ghost" size="sm" disabled={isLocked} onClick={reset}>{texts.params.reset}</Button>
        </header>
        {preset.params.map((param) => (
          <Param
            key={param.key}
            param={param}
            value={values[param.key] ?? param.default}
            onChange={(value) => onChange({ [param.key]: value })}
          />
        ))}
      </section>
    </aside>
  );
}
