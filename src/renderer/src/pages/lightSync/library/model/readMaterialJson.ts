import { isObject, parseJson } from '@/lib/json';
import { appToast } from '@/locales/appToast';
import { reasonOf } from './acts';

/** The material that an export file holds, under a name of the user's; null after a word about what is wrong with it. */
export function readMaterialJson(text: string, name: string): object | null {
  if (!text.trim()) return refuse('toast.enterJsonContent');
  let parsed: unknown;
  try {
    parsed = JSON.parse(text);
  } catch (error) {
    return refuse('toast.importJsonFormatError', reasonOf(error));
  }
  const material = isObject(parsed) ? parsed : {};
  if (typeof material.name !== 'string') return refuse('toast.importMissingName');
  if (!Array.isArray(material.objects)) return refuse('toast.importMissingObjects');
  if (!isObject(material.timeline)) return refuse('toast.importMissingTimeline');
  return { ...material, name: name.trim() || material.name };
}

function refuse(text: Parameters<typeof appToast.error>[0], description?: string): null {
  appToast.error(text, undefined, { description });
  return null;
}

/** Whether a text is such a file, and not the code of a preset. */
export function isMaterialJson(text: string): boolean {
  const parsed = parseJson(text);
  return isObject(parsed) && Array.isArray(parsed.objects);
}

/** For showing it before anything is imported; empty while there is none. */
export function nameInJson(text: string): string {
  const parsed = parseJson(text);
  return isObject(parsed) && typeof parsed.name === 'string' ? parsed.name : '';
}
