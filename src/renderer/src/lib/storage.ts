/** What the browser did not take, because it refuses its storage or has no room left. It lasts until the page closes. */
const unsaved = new Map<string, string>();

/** A text that outlives the program. */
export function readStored(name: string): string | null {
  const text = unsaved.get(name);
  if (text !== undefined) return text;
  try {
    return localStorage.getItem(name);
  } catch {
    return null;
  }
}

export function store(name: string, text: string): void {
  try {
    localStorage.setItem(name, text);
    unsaved.delete(name);
  } catch (error) {
    console.warn(`"${name}" was not stored:`, error);
    unsaved.set(name, text);
  }
}

export function forget(name: string): void {
  unsaved.delete(name);
  try {
    localStorage.removeItem(name);
  } catch (error) {
    console.warn(`"${name}" is still stored:`, error);
  }
}
