import type { ParamValue, PresetParam, PresetParams } from '@/data/presets';

type Table = Record<string, Omit<PresetParam, 'key'>>;
type Widened<T> = T extends number ? number : T extends boolean ? boolean : string;
export type Values<T extends Table> = { [K in keyof T]: Widened<T[K]['default']> };

/** The parameters of a preset in panel order, and how it reads their values. */
export function defineParams<const T extends Table>(table: T) {
  const entries = Object.entries(table);
  const readBy =
    (choose: (value: ParamValue | undefined, byDefault: ParamValue) => ParamValue) => (params: PresetParams) =>
      Object.fromEntries(entries.map(([key, param]) => [key, choose(params[key], param.default)])) as Values<T>;
  return {
    table,
    list: entries.map(([key, param]): PresetParam => ({ key, ...param })),
    /** An absent value takes its default. */
    read: readBy((value, byDefault) => value ?? byDefault),
    /** So does one that is zero or empty. */
    readFilled: readBy((value, byDefault) => value || byDefault),
  };
}
