/*
 * Turns the untyped description of a preset into a `PresetInfo`, or into a message that says why
 * not. `presetInfoOf` checks the required fields, then has each parameter rebuilt, with its kind
 * settled by the default value and its options filtered. Small converters turn a wrong type into
 * an empty text, undefined or an empty list, so that a bad optional field costs a detail and not
 * the whole preset.
 */
import {
  getValueByLabel,
  type ParamValue,
  type PresetInfo,
  type PresetParam,
  type PresetRequirements,
} from '@/data/presets';
import { isObject } from '@/lib/json';

type Fields = Record<string, unknown>;

const LONGEST = 1000;
/** Parameters and their options together: the panel has an element for each. */
const MOST_CONTROLS = 300;
const text = (value: unknown) => (typeof value === 'string' ? value.slice(0, LONGEST) : '');
const number = (value: unknown) => (typeof value === 'number' ? value : undefined);
/**
 * One entry more than allowed is kept, so that too many are refused and not silently cut: 400
 * valid parameters with different keys become 301, which `presetInfoOf` still finds above 300.
 */
const list = (value: unknown): unknown[] => (Array.isArray(value) ? value.slice(0, MOST_CONTROLS + 1) : []);
/** A text that was cut would be another value. */
const isValue = (value: unknown): value is ParamValue =>
  ['number', 'boolean'].includes(typeof value) || (typeof value === 'string' && value.length <= LONGEST);

const valueTypes: Record<PresetParam['type'], string[]> = {
  number: ['number'],
  color: ['string'],
  boolean: ['boolean'],
  select: ['number', 'string', 'boolean'],
};

/** A kind that nobody knows, or that its default is not of, is what the default is. */
function kindOf(type: unknown, byDefault: ParamValue): PresetParam['type'] {
  const valueType = typeof byDefault;
  // `Object.hasOwn` matters: a type such as "constructor" would otherwise be found on the
  // prototype, and `includes` would throw.
  if (typeof type === 'string' && Object.hasOwn(valueTypes, type)) {
    const kind = type as PresetParam['type'];
    // "select" with the default true stays a select; "number" with the default "5" falls through
    // and becomes a select as well.
    if (valueTypes[kind].includes(valueType)) return kind;
  }
  if (valueType === 'number' || valueType === 'boolean') return valueType;
  // "#ff8800" gives a colour, but "#fff" or "red" a select.
  return /^#[\da-f]{6}$/i.test(String(byDefault)) ? 'color' : 'select';
}

/** A plain value is its own label. */
const optionOf = (told: unknown) => {
  const { label, value } = isObject(told) ? told : { label: String(told), value: told };
  return isValue(value) ? [{ label: text(label), value }] : [];
};

function paramOf(fields: Fields): PresetParam | null {
  const { key, type, default: byDefault } = fields;
  // A key has to pass `isValue` too, for its length: cut short, it could match another key.
  if (typeof key !== 'string' || !isValue(key) || !isValue(byDefault)) return null;
  const kind = kindOf(type, byDefault);
  const options = list(fields.options).flatMap(optionOf);
  return {
    key,
    name: text(fields.name) || key,
    type: kind,
    default: byDefault,
    min: number(fields.min),
    max: number(fields.max),
    step: number(fields.step),
    ...(options.length ? { options } : {}),
    ...(fields.description ? { description: text(fields.description) } : {}),
  };
}

/** A key that comes twice is one parameter. */
function paramsOf(told: unknown): PresetParam[] {
  const params = new Map<string, PresetParam>();
  for (const fields of list(told).filter(isObject)) {
    const param = paramOf(fields);
    if (param && !params.has(param.key)) params.set(param.key, param);
  }
  return [...params.values()];
}

function requirementsOf(value: unknown): PresetRequirements | undefined {
  if (!isObject(value)) return undefined;
  const { audio, screen } = value;
  const region = isObject(screen) ? screen : {};
  // `screen: true` is enough and gives "grid", 560 and 30. With `??`, a 0 that was told stays 0.
  return {
    ...(typeof audio === 'boolean' ? { audio } : {}),
    ...(screen
      ? {
        screen: {
          regions: text(region.regions) || 'grid',
          regionCount: number(region.regionCount) ?? 560,
          captureRate: number(region.captureRate) ?? 30,
        },
      }
      : {}),
  };
}

/** Takes a stranger's description field by field: nothing else of it gets through. Or says what is missing. */
export function presetInfoOf(told: unknown, code: string): PresetInfo | string {
  if (!isObject(told)) return '解析结果不是对象，请检查代码格式';
  const { id, name, mode, isCallable, category } = told;
  // Fields that are present leave `false` here, which the filter removes. A declarative preset
  // needs no setup.
  const missing = [
    typeof id !== 'string' && 'id（字符串）',
    typeof name !== 'string' && 'name（字符串）',
    typeof mode !== 'string' && "mode（'imperative' 或 'declarative'）",
    mode !== 'declarative' && isCallable !== true && 'setup（函数）',
  ].filter(Boolean);
  if (missing.length) return `缺少必填字段：${missing.join('、')}`;
  const params = paramsOf(told.params);
  // The sum begins with the number of parameters: 10 of them with 295 options in all make 305 and
  // are refused.
  if (params.reduce((sum, { options = [] }) => sum + options.length, params.length) > MOST_CONTROLS)
    return `参数和选项过多（最多 ${MOST_CONTROLS} 个）`;
  return {
    id: text(id),
    name: text(name),
    icon: text(told.icon),
    description: text(told.description),
    category: getValueByLabel(text(category)) ?? 0,
    mode: text(mode),
    ...(told.canvas2d === true ? { canvas2d: true } : {}),
    ...(told.requires ? { requires: requirementsOf(told.requires) } : {}),
    params,
    _sourceCode: code,
  };
}
