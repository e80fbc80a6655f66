import { liveQuery } from 'dexie';
import { db } from '@/store/database';
import { createCustomKey, deleteCustomKey, soundItems, updateCustomKey } from './storage';
import type { CustomKeyItem } from './types';

/** What can be done to the stored lists. */
const acts = { createCustomKey, updateCustomKey, deleteCustomKey };
export type Acts = typeof acts;

/**
 * What the page asks for: an act with an answer, or a product's list as it changes, until that is left. Each following has
 * a number of its own: the pictures of an earlier one are gone.
 */
export type Asked =
  | { id: number; act: keyof Acts; with: unknown[] }
  | { following: number; productId: number }
  | { leave: number };
export type Told = { id: number; answer?: unknown; failure?: string } | { following: number; items: CustomKeyItem[] };

type Post = (message: Told) => void;

function bytesOf(base64: string) {
  const text = atob(base64);
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}

/** The address of a picture that is stored as a text. Whatever can't be understood stays as it is. */
function addressOf(picture: string): string {
  const [, type, base64] = /^data:([^;,]+);base64,(.*)$/.exec(picture) ?? [];
  try {
    return base64 ? URL.createObjectURL(new Blob([bytesOf(base64)], { type })) : picture;
  } catch {
    return picture;
  }
}

const pictureId = ({ key, updatedAt }: CustomKeyItem) => `${key} ${updatedAt}`;

/** Gives pictures short addresses: as they are stored, they would keep the page busy each time a list comes over. */
function addressBook() {
  let known = new Map<string, string>();
  return (items: readonly CustomKeyItem[]): CustomKeyItem[] => {
    const next = new Map<string, string>();
    for (const item of items) {
      const id = pictureId(item);
      if (item.coverImage) next.set(id, known.get(id) ?? addressOf(item.coverImage));
    }
    for (const [id, address] of known) if (!next.has(id)) URL.revokeObjectURL(address);
    known = next;
    return items.map((item) => ({ ...item, coverImage: next.get(pictureId(item)) }));
  };
}

/** Returns what ends it. */
function follow({ following, productId }: Extract<Asked, { following: number }>, post: Post): () => void {
  const withAddresses = addressBook();
  const reading = liveQuery(() => db.customKeysSettings.get(productId)).subscribe({
    next: (row) => post({ following, items: withAddresses(soundItems(row)) }),
    error: (error) => console.error('[customKey] 读取自定义按键失败:', error),
  });
  return () => {
    reading.unsubscribe();
    withAddresses([]);
  };
}

/** Reads and writes the lists of custom keys, away from the page: their pictures make them heavy. */
export function keepCustomKeys(post: Post): (asked: Asked) => void {
  const followed = new Map<number, () => void>();
  const carryOut = async ({ id, act, with: given }: Extract<Asked, { id: number }>) => {
    try {
      const answer: unknown = await (acts[act] as (...given: unknown[]) => Promise<unknown>)(...given);
      post({ id, answer });
    } catch (error) {
      post({ id, failure: (error as Error).message });
    }
  };
  return (asked) => {
    if ('following' in asked) followed.set(asked.following, follow(asked, post));
    else if ('leave' in asked) {
      followed.get(asked.leave)?.();
      followed.delete(asked.leave);
    } else void carryOut(asked);
  };
}
