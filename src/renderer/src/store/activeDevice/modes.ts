type End = () => Promise<unknown>;

const ends = new Map<string, Set<End>>();

/** For whoever puts a keyboard in a mode: `end` runs before that keyboard is closed. Returns the remover. */
export function endBeforeClosing(id: string, end: End): () => void {
  const ofKeyboard = ends.get(id) ?? new Set();
  ends.set(id, ofKeyboard.add(end));
  return () => void ofKeyboard.delete(end);
}

/** A keyboard that does not take the end of a mode is closed all the same. */
export const endModes = (id: string) => Promise.allSettled([...ends.get(id) ?? []].map((end) => end()));
