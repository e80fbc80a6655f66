/** Whether a value of unknown origin has fields. */
export const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** What a text says, or `otherwise` when it is no JSON. */
export function parseJson(text: string | null, otherwise: unknown = null): unknown {
  try {
    return JSON.parse(text ?? 'null');
  } catch {
    return otherwise;
  }
}
