import { create } from 'zustand';
import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { replaceSettings } from '@/store/device';
import {
  type Accepted,
  activeConnection,
  type Change,
  edit,
  joined,
  type KeyboardConnection,
  onChanged,
  dropNotes,
  type Turn,
} from '@/store/edits';
import { type ProfileArea, profileAreas } from '@shared/keyboard';
import { inLine } from '@shared/promises';
import { applyProfileToDevice } from './applyProfile';
import { loadScopeProfiles, newRecord, persistMeta, saveRecord } from './records';
import { getProfileScopeKey, isLocalProfileEnabled, PROFILE_MAX_COUNT } from './scope';
import { buildDefaultProfileData, given, partsOf, patched, readForProfile } from './snapshot';
import { takenUp } from './takenUp';
import type { DeviceProfileRecord, ProfileData, ProfilePatch } from './types';

export { generateId, storedActive } from './records';
export * from './scope';
export { areasOf } from './snapshot';
export type * from './types';

interface ProfileState {
  scopeKey: string | null;
  profiles: DeviceProfileRecord[];
  activeProfileId: string | null;
  /** True while a profile is being written to the keyboard. */
  isApplying: boolean;
}

interface ProfileActions {
  init(productId: number, snCode: string): Promise<void>;
  reset(): void;
  createProfile(name?: string): Promise<DeviceProfileRecord | undefined>;
  duplicateProfile(sourceId: string, newName?: string): Promise<DeviceProfileRecord | undefined>;
  removeProfile(id: string): Promise<void>;
  renameProfile(id: string, name: string): Promise<void>;
  switchTo(id: string): Promise<void>;
  /** Changes every profile for which there is a patch. */
  patchAll(patchOf: (data: ProfileData) => Promise<ProfilePatch | undefined>): Promise<void>;
}

const nothing: ProfileState = {
  scopeKey: null,
  profiles: [],
  activeProfileId: null,
  isApplying: false,
};

/** Every step works on what the one before it left. No step waits for the keyboard's queue of changes. */
const inOrder = inLine();

/** Whether the keyboard in use holds all of this profile. Behind a receiver it would take a second to tell: no. */
export async function isHeld({ data }: DeviceProfileRecord): Promise<boolean> {
  if (activeConnection().isBehindReceiver()) return false;
  return edit([], async (keyboard) => {
    for (const [area, part] of partsOf(data)) {
      const held = await keyboard.latest(area);
      if (given(area, part, held).some((byte, at) => byte !== held[at])) return false;
    }
    return true;
  });
}

/** Changes on their way belong to the profile that is in use until then. While a keyboard sleeps there are none. */
async function behindChanges<T>(step: () => Promise<T>): Promise<T> {
  const { scopeKey } = useProfileStore.getState();
  const take = () => inOrder(async () => {
    if (useProfileStore.getState().scopeKey !== scopeKey)
      throw new Error('The profiles are those of another keyboard now');
    return step();
  });
  let made: Promise<T> | undefined;
  await edit([], () => (made = take())).catch(() => {});
  return made ?? take();
}

/** Names a profile to which the user gives no name. It is stored so, whatever language comes later. */
const numbered = (number: number) => translate('keyboardDriver.setting.profile.name', { number });

/** The first of these names that no profile has, by its number. */
function freeName({ profiles }: ProfileState, first: number, nameOf: (number: number) => string): string {
  let number = first;
  while (profiles.some(({ name }) => name === nameOf(number))) number += 1;
  return nameOf(number);
}

const isFull = ({ profiles }: ProfileState) => profiles.length >= PROFILE_MAX_COUNT;

/** Named copies of a keyboard's settings; the active one follows every change that is made here. */
export const useProfileStore = create<ProfileState & ProfileActions>()((set, get) => {
  const insert = async (state: ProfileState, record: DeviceProfileRecord, at: number) => {
    const profiles = state.profiles.toSpliced(at, 0, record);
    await persistMeta(record.scopeKey, state.activeProfileId!, profiles, { put: record });
    set({ profiles });
    return record;
  };

  const activate = (scopeKey: string, activeProfileId: string) => inOrder(async () => {
    await persistMeta(scopeKey, activeProfileId, get().profiles);
    set({ activeProfileId });
  });

  /** Either the keyboard holds the profile and the profile is the active one, or everything is as it was. */
  const apply = async (keyboard: Turn, { scopeKey, id, data }: DeviceProfileRecord) => {
    try {
      const refusals = await applyProfileToDevice(keyboard, data);
      await keyboard.giveTo(id, () => activate(scopeKey, id));
      return refusals.values().next().value;
    } catch (error) {
      keyboard.undo();
      throw error;
    }
  };

  return {
    ...nothing,
    reset: () => set(nothing),

    init: async (productId, snCode) => {
      if (!isLocalProfileEnabled(productId)) return set(nothing);
      const keyboard = activeConnection();
      const scopeKey = getProfileScopeKey(productId, snCode);
      await inOrder(async () => {
        const { profiles, activeProfileId } = await loadScopeProfiles(scopeKey);
        if (profiles.length === 0) profiles.push(newRecord(scopeKey, numbered(1), await readForProfile(keyboard)));
        // Another one may have been chosen since.
        if (!keyboard.isInUse()) return;
        if (!activeProfileId) await persistMeta(scopeKey, profiles[0].id, profiles, { put: profiles[0] });
        set({ scopeKey, profiles, activeProfileId: activeProfileId ?? profiles[0].id });
      });
      // A keyboard that fell asleep has changed nothing.
      await edit([], () => catchUp(keyboard).catch(tellUnsaved)).catch(() => {});
    },

    createProfile: async (name) => {
      const { scopeKey } = get();
      const keyboard = activeConnection();
      const data = await edit([], () => buildDefaultProfileData(keyboard));
      return inOrder(async () => {
        const state = get();
        const { length } = state.profiles;
        if (!scopeKey || state.scopeKey !== scopeKey || isFull(state)) return undefined;
        const record = newRecord(scopeKey, name?.trim() || freeName(state, length + 1, numbered), data);
        return insert(state, record, length);
      });
    },

    duplicateProfile: (sourceId, newName) => behindChanges(async () => {
      const state = get();
      const source = state.profiles.find(({ id }) => id === sourceId);
      if (!source || isFull(state)) return undefined;
      const { scopeKey, name, data } = source;
      // A longer number, such as a year, is no copy's.
      const copied = name.replace(/ \(\d{1,2}\)$/, '');
      const copyName = newName?.trim() || freeName(state, 2, (n) => `${copied} (${n})`);
      const copy = newRecord(scopeKey, copyName, structuredClone(data));
      return insert(state, copy, state.profiles.indexOf(source) + 1);
    }),

    /** The keyboard stays as it is, also without the one in use: the first of the others takes up what is changed next. */
    removeProfile: (id) => behindChanges(async () => {
      const { scopeKey, profiles, activeProfileId } = get();
      const left = profiles.filter((profile) => profile.id !== id);
      if (!scopeKey || left.length === 0) return;
      const active = left.find((profile) => profile.id === activeProfileId) ?? left[0];
      await persistMeta(scopeKey, active.id, left, { remove: id });
      set({ profiles: left, activeProfileId: active.id });
    }),

    renameProfile: (id, name) => inOrder(async () => {
      const { profiles } = get();
      const profile = profiles.find((candidate) => candidate.id === id);
      if (!profile || !name.trim()) return;
      const renamed = { ...profile, name: name.trim(), updatedAt: Date.now() };
      await saveRecord(renamed);
      set({ profiles: profiles.map((other) => (other === profile ? renamed : other)) });
    }),

    switchTo: async (id) => {
      const connection = activeConnection();
      const refusal = await replaceSettings(async (keyboard) => {
        await catchUp(connection);
        const profile = get().profiles.find((one) => one.id === id);
        if (!profile) return undefined;
        set({ isApplying: true });
        const refusal = await apply(keyboard, profile);
        await catchUp(connection).catch(tellUnsaved);
        return refusal;
      }).finally(() => set({ isApplying: false }));
      if (refusal) throw refusal;
    },

    patchAll: (patchOf) => inOrder(async () => {
      for (const profile of get().profiles) {
        const patch = await patchOf(profile.data);
        if (patch) await savePatched(profile, patch);
      }
    }),
  };
});

async function savePatched(profile: DeviceProfileRecord, patch: ProfilePatch): Promise<void> {
  const next = { ...profile, data: patched(profile.data, patch), updatedAt: Date.now() };
  await saveRecord(next);
  useProfileStore.setState((state) => ({
    profiles: state.profiles.map((other) => (other === profile ? next : other)),
  }));
}

/** Of the keyboard in use. */
function activeProfile(): DeviceProfileRecord | undefined {
  const { profiles, activeProfileId } = useProfileStore.getState();
  return profiles.find(({ id }) => id === activeProfileId);
}

/** What keyboards have taken and their active profile does not hold yet. */
const owed = new Map<string, Accepted>();

/** By its place, until its serial number is read. Those that have none share their profiles, and so what these lack. */
const namesOf = (keyboard: KeyboardConnection) =>
  [keyboard.id, keyboard.serial].filter((name) => name !== undefined)
    .map((name) => `${keyboard.described()._productId} ${name}`);

function together(first: Accepted = {}, second: Accepted = {}): Accepted {
  const all = { ...first };
  for (const [area, change] of Object.entries(second) as [ProfileArea, Change][]) {
    all[area] = joined(area, all[area], change);
  }
  return all;
}

/**
 * Saves in the active profile what its keyboard has taken, and nothing else of what that holds: it may have been reset, or
 * set elsewhere. What can't be saved, or comes late, is kept for the next time.
 */
const catchUp = (keyboard: KeyboardConnection) => inOrder(async () => {
  const names = namesOf(keyboard);
  const parts = names.map((name) => owed.get(name));
  const active = activeProfile();
  if (!active || !keyboard.isInUse() || !parts.some(Boolean)) return;
  const accepted = together(...parts);
  await savePatched(active, takenUp(active.data, accepted, keyboard));
  names.forEach((name, at) => owed.get(name) === parts[at] && owed.delete(name));
  dropNotes(accepted);
});

function tellUnsaved(error: unknown) {
  console.error('[Profile] 保存失败:', error);
  const description = activeProfile()?.name;
  appToast.error('toast.saveFailed', undefined, { id: 'profile-not-saved', description });
}

/** From now on the active profile holds every change that its keyboard takes, but for macros. */
export const keepActiveProfile = () => onChanged(async (keyboard, accepted) => {
  const isKept = isLocalProfileEnabled(keyboard.described()._productId) && profileAreas.some((area) => accepted[area]);
  const name = namesOf(keyboard).at(-1)!;
  if (isKept) owed.set(name, together(owed.get(name), accepted));
  else dropNotes(accepted);
  await catchUp(keyboard).catch(tellUnsaved);
});
