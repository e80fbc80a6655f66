import { lightUsers } from '@/store/device';

/** The names, out of `[music, preview]`, of those that play light on the keyboard now. */
export function buildAxisLightConflictLabels([music, preview]: readonly string[]): string[] {
  const users = lightUsers();
  return [...(users.music ? [music] : []), ...(users.preview ? [preview] : [])];
}
