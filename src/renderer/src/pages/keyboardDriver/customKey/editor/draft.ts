import type { CustomKeyInput, CustomKeyItem } from '@/store/customKeys';
import type { Telling } from '@/store/edits';
import type { AppEntry } from '@shared/channels';

export const MAX_NAME_LENGTH = 32;

export type ChosenApp = Omit<AppEntry, 'id'>;

/** What the editor's fields hold. The input of both kinds of target is kept while the other one is shown. */
export interface Draft {
  name: string;
  type: CustomKeyItem['type'];
  url: string;
  app?: ChosenApp;
  coverImage?: string;
  coverMode?: CustomKeyItem['coverMode'];
}

/** For a choice that takes a while until it is in the draft. */
export type Read = (choice: Promise<void>, telling: Telling) => Promise<void>;

/** What a program is called whose own name nobody has kept. */
const nameOf = (file: string) => file.split(/[\\/]/).at(-1)!.replace(/\.\w+$/, '');

export function draftOf(item?: CustomKeyItem): Draft {
  if (!item) return { name: '', type: 'url', url: '' };
  const { name, type, target, coverImage, coverMode } = item;
  const fields = { name, type, coverImage, coverMode };
  return type === 'url'
    ? { ...fields, url: target }
    : { ...fields, url: '', app: { name: nameOf(target), targetPath: target, shortcutPath: target, icon: null } };
}

/** Whether nothing that the user put in would be lost. */
export const isSameDraft = (one: Draft, other: Draft) =>
  (['name', 'url', 'app', 'coverImage', 'coverMode'] as const).every((field) => one[field] === other[field]);

/** The program also gives its name and its picture, where the user has not chosen others. */
export function withApp(draft: Draft, app: ChosenApp): Draft {
  const { name, coverImage, coverMode, app: former } = draft;
  const hasOwnName = name.trim() !== '' && name.toLowerCase() !== former?.name.toLowerCase();
  const hasOwnCover = coverImage !== undefined && coverMode !== 'icon';
  return {
    ...draft,
    app,
    name: hasOwnName ? name : app.name,
    ...(!hasOwnCover && { coverImage: app.icon ?? undefined, coverMode: app.icon ? 'icon' : undefined }),
  };
}

/** An address with its scheme, or a bare host: one with dots and without a port, and whatever follows it. */
const ADDRESSES = [/^https?:\/\/[^\s/]/i, /^[\w-]+(\.[\w-]+)+([/?#].*)?$/];

/** What is to be stored, and which fields can't be. */
export function checkDraft({ name, type, url, app, coverImage, coverMode }: Draft) {
  const target = type === 'url' ? url.trim() : app?.targetPath ?? '';
  const input: CustomKeyInput = {
    name: name.trim(),
    type,
    target,
    coverImage,
    coverMode: coverImage ? coverMode : undefined,
  };
  return {
    input,
    nameInvalid: !input.name || input.name.length > MAX_NAME_LENGTH,
    targetInvalid: type === 'url' ? !ADDRESSES.some((form) => form.test(target)) : !target,
  };
}
