import { create } from 'zustand';
import { useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { appToast } from '@/locales/appToast';
import { runFullRefreshWithDriverSync } from '@/store/device';
import {
  type Accepted,
  activeConnection,
  type Change,
  edit,
  joined,
  type KeyboardConnection,
  onChanged,
  strikeOut,
  type Turn,
} from '@/store/edits';
import { type ProfileArea, profileAreas } from '@shared/keyboard';
import { inLine } from '@shared/promises';
import { applyProfileToDevice } from './applyProfile';
import { loadScopeProfiles, newRecord, persistMeta, saveRecord } from './records';
import { getProfileScopeKey, isLocalProfileEnabled, PROFILE_MAX_COUNT } from './scope';
import { areasOf, buildDefaultProfileData, patched, profileOf, readForProfile, whereAnother } from './snapshot';
import type { DeviceProfileRecord, ProfileData, ProfilePatch } from './types';

export { generateId, storedActive } from './records';
export * from './scope';
export { areasOf } from './snapshot';
export type * from './types';

interface ProfileState {
  scopeKey: string | null;
  profiles: DeviceProfileRecord[];
  activeProfileId: string | null;
  /** Where the keyboard holds something else than the active profile: what is changed there begins another one. */
  refused: readonly ProfileArea[];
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
  /** When the keyboard loses its settings: the active profile keeps them, and can be applied again. */
  outlastReset(): Promise<void>;
  patchActive(patch: ProfilePatch): Promise<void>;
  /** Changes every profile for which there is a patch. */
  patchAll(patchOf: (data: ProfileData) => Promise<ProfilePatch | undefined>): Promise<void>;
}

const nothing: ProfileState = { scopeKey: null, profiles: [], activeProfileId: null, refused: [], isApplying: false };

/** Every step works on what the one before it left. No step waits for the keyboard's queue of changes. */
const inOrder = inLine();

/** Whether the keyboard holds this profile, or most of it. */
export const isInUse = (id: string, { activeProfileId, refused }: ProfileState) =>
  id === activeProfileId && refused.length < profileAreas.length;

const isFull = ({ profiles }: ProfileState) => profiles.length >= PROFILE_MAX_COUNT;

const connectedId = () => useActiveDeviceStore.getState().connectedDeviceId;

/** Named copies of a keyboard's settings; the active one follows every change that is made here. */
export const useProfileStore = create<ProfileState & ProfileActions>()((set, get) => {
  const insert = async (scopeKey: string, record: DeviceProfileRecord, at: number) => {
    const profiles = get().profiles.toSpliced(at, 0, record);
    const activeProfileId = get().activeProfileId ?? record.id;
    await persistMeta(scopeKey, activeProfileId, profiles, { put: record });
    set({ profiles });
    return record;
  };

  const activate = (scopeKey: string, activeProfileId: string, refused: readonly ProfileArea[]) => inOrder(async () => {
    const { scopeKey: current, profiles } = get();
    const isThere = current === scopeKey && profiles.some(({ id }) => id === activeProfileId);
    if (!isThere) throw new Error('The profile does not exist any more');
    await persistMeta(scopeKey, activeProfileId, profiles, { refused });
    set({ activeProfileId, refused });
  });

  /** Either the keyboard holds the profile and the profile is the active one, or everything is as it was. */
  const apply = async (keyboard: Turn, { scopeKey, id, data }: DeviceProfileRecord) => {
    keyboard.decideBy(id);
    try {
      const refusals = await applyProfileToDevice(keyboard, data);
      await activate(scopeKey, id, [...refusals.keys()]);
      await keyboard.keepNothing();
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
      const { profiles } = await inOrder(() => loadScopeProfiles(scopeKey));
      const first = profiles.length === 0 ? await readForProfile(keyboard) : undefined;
      await inOrder(async () => {
        const found = await loadScopeProfiles(scopeKey);
        if (!keyboard.isInUse()) return;
        const captured = first && found.profiles.length === 0 ? newRecord(scopeKey, 'Profile 1', first) : undefined;
        const stored = captured ? [captured] : found.profiles;
        const active = stored.find(({ id }) => id === found.activeProfileId) ?? stored[0];
        // A reset may have come before there was a profile to remember it for, or could not be stored.
        const { scopeKey: last, refused: heard } = get();
        const known = heard.length > 0 && (last ?? scopeKey) === scopeKey ? heard : found.refused;
        const refused = await whereAnother(keyboard, active.data, known, owedBy(keyboard));
        if (!found.activeProfileId || refused.length !== found.refused.length)
          await persistMeta(scopeKey, active.id, stored, { put: captured, refused });
        set({ scopeKey, profiles: stored, activeProfileId: active.id, refused, isApplying: false });
      });
      await catchUp(keyboard).catch(tellUnsaved);
    },

    createProfile: async (name) => {
      const { scopeKey } = get();
      if (!scopeKey || isFull(get())) return undefined;
      const data = await buildDefaultProfileData(activeConnection());
      return inOrder(async () => {
        if (get().scopeKey !== scopeKey || isFull(get())) return undefined;
        const { length } = get().profiles;
        return insert(scopeKey, newRecord(scopeKey, name?.trim() || `Profile ${length + 1}`, data), length);
      });
    },

    duplicateProfile: (sourceId, newName) => inOrder(async () => {
      const { scopeKey, profiles } = get();
      const at = profiles.findIndex(({ id }) => id === sourceId);
      if (!scopeKey || isFull(get()) || at < 0) return undefined;
      const name = newName?.trim() || `${profiles[at].name} 副本`;
      return insert(scopeKey, newRecord(scopeKey, name, structuredClone(profiles[at].data)), at + 1);
    }),

    removeProfile: (id) => inOrder(async () => {
      const { scopeKey, profiles, activeProfileId } = get();
      const left = profiles.filter((profile) => profile.id !== id);
      if (!scopeKey || left.length === 0 || left.length === profiles.length) return;
      // The keyboard still holds the settings of a removed one, and they must not take the place of the next one's.
      const next = activeProfileId && activeProfileId !== id
        ? { activeProfileId }
        : { activeProfileId: left[0].id, refused: profileAreas };
      await persistMeta(scopeKey, next.activeProfileId, left, { remove: id, refused: next.refused });
      set({ profiles: left, ...next });
    }),

    renameProfile: (id, name) => inOrder(async () => {
      const { scopeKey, profiles } = get();
      const profile = profiles.find((candidate) => candidate.id === id);
      if (!scopeKey || !profile || !name.trim()) return;
      const renamed = { ...profile, name: name.trim(), updatedAt: Date.now() };
      await saveRecord(renamed);
      set({ profiles: profiles.map((other) => (other === profile ? renamed : other)) });
    }),

    switchTo: async (id) => {
      const { scopeKey } = get();
      const connectedDeviceId = connectedId();
      const connection = connectedDeviceId ? activeConnection() : undefined;
      const find = () => get().profiles.find((profile) => profile.id === id);
      if (!scopeKey || !find()) return;
      if (!connectedDeviceId || !connection) return activate(scopeKey, id, []);
      // Whether it is in use already shows when its turn comes: an earlier switch may still wait.
      await edit([], async (keyboard) => {
        const profile = find();
        const { activeProfileId, refused } = get();
        if (!profile || (id === activeProfileId && refused.length === 0)) return;
        await catchUp(connection);
        set({ isApplying: true });
        try {
          const refusal = await apply(keyboard, profile);
          // The profile is in use, whatever comes of this.
          await runFullRefreshWithDriverSync(connectedDeviceId, () => connectedId() !== connectedDeviceId).catch(
            () => {},
          );
          if (refusal) throw refusal;
        } finally {
          set({ isApplying: false });
        }
      });
    },

    outlastReset: () => inOrder(giveUpActive),

    patchActive: (patch) => inOrder(async () => void await saveActive(() => patch)),

    patchAll: (patchOf) => inOrder(async () => {
      for (const profile of get().profiles) {
        const patch = await patchOf(profile.data);
        if (patch) await savePatched(profile, patch);
      }
    }),
  };
});

/** The keyboard holds something else in every area. */
async function giveUpActive(): Promise<void> {
  const { scopeKey, profiles, activeProfileId } = useProfileStore.getState();
  useProfileStore.setState({ refused: profileAreas });
  if (!scopeKey || !activeProfileId) return;
  await persistMeta(scopeKey, activeProfileId, profiles, { refused: profileAreas })
    .catch((error) => console.error('[Profile] 保存失败:', error));
}

async function savePatched(profile: DeviceProfileRecord, patch: ProfilePatch): Promise<void> {
  const next = { ...profile, data: patched(profile.data, patch), updatedAt: Date.now() };
  await saveRecord(next);
  useProfileStore.setState(({ profiles }) => ({
    profiles: profiles.map((other) => (other === profile ? next : other)),
  }));
}

/** False when there is no profile to save it in. */
async function saveActive(patchOf: (active: DeviceProfileRecord) => ProfilePatch): Promise<boolean> {
  const { isApplying, scopeKey, profiles, activeProfileId } = useProfileStore.getState();
  const active = profiles.find(({ id }) => id === activeProfileId);
  const productId = useDeviceInfoStore.getState().deviceInfoData._productId;
  if (isApplying || !scopeKey || !active || !isLocalProfileEnabled(productId)) return false;
  await savePatched(active, patchOf(active));
  return true;
}

/** What keyboards have taken and their active profile does not hold yet. */
const owed = new Map<string, Accepted>();

/** By its place, until its serial number is read. Those that have none share their profiles, and so what these lack. */
const namesOf = ({ id, serial, info }: KeyboardConnection) =>
  [id, serial].filter((name) => name !== undefined).map((name) => `${info?._productId} ${name}`);

function together(first: Accepted = {}, second: Accepted = {}): Accepted {
  const all = { ...first };
  for (const [area, change] of Object.entries(second) as [ProfileArea, Change][]) {
    all[area] = joined(all[area], change);
  }
  return all;
}

const owedBy = (keyboard: KeyboardConnection) =>
  namesOf(keyboard).map((name) => owed.get(name)).reduce<Accepted>(together, {});

/**
 * What the keyboard holds is none of the stored profiles, which stay as they are: it becomes one more, if there is room.
 * False when that has to wait.
 */
async function beginAnother(keyboard: KeyboardConnection): Promise<boolean> {
  const state = useProfileStore.getState();
  if (!state.scopeKey || state.isApplying) return false;
  if (isFull(state)) return true;
  const data = await readForProfile(keyboard);
  const names = Array.from({ length: PROFILE_MAX_COUNT }, (_, at) => `Profile ${at + 1}`);
  const free = names.find((candidate) => state.profiles.every(({ name }) => name !== candidate))!;
  const record = newRecord(state.scopeKey, free, data);
  const profiles = [...state.profiles, record];
  await persistMeta(state.scopeKey, record.id, profiles, { put: record, refused: [] });
  useProfileStore.setState({ profiles, activeProfileId: record.id, refused: [] });
  return true;
}

/** Through a receiver, or on another computer: then the accepted changes were made on the factory's settings. */
async function wasResetUnheard(keyboard: KeyboardConnection, accepted: Accepted): Promise<boolean> {
  const { profiles, activeProfileId, refused } = useProfileStore.getState();
  const active = profiles.find(({ id }) => id === activeProfileId);
  if (!active || refused.length > 0) return false;
  const isMadeOn = (data: ProfileData) => (area: ProfileArea) =>
    String(accepted[area]!.before) === String(areasOf(data)[area]);
  const others = profileAreas.filter((area) => accepted[area] && !isMadeOn(active.data)(area));
  if (others.length === 0 || !others.every(isMadeOn(await buildDefaultProfileData(keyboard)))) return false;
  // The other areas may not have been read since.
  await readForProfile(keyboard);
  return (await whereAnother(keyboard, active.data, [], accepted)).length > 0;
}

/** Saves in the active profile what its keyboard has taken. What can't be saved is kept for the next time. */
const catchUp = (keyboard: KeyboardConnection) => inOrder(async () => {
  const names = namesOf(keyboard);
  const parts = names.map((name) => owed.get(name));
  if (!parts.some(Boolean) || keyboard.id !== connectedId()) return;
  const accepted = together(...parts);
  if (await wasResetUnheard(keyboard, accepted)) await giveUpActive();
  const isAnother = useProfileStore.getState().refused.some((area) => accepted[area]);
  // What the keyboard could not tell of an area's end stays as the profile has it.
  const isSaved = isAnother ? await beginAnother(keyboard) : await saveActive(({ data }) => profileOf((area) => {
    const { after } = accepted[area] ?? {};
    return after && [...after, ...(areasOf(data)[area] ?? []).slice(after.length)];
  }));
  if (!isSaved) return;
  names.forEach((name, at) => owed.get(name) === parts[at] && owed.delete(name));
  strikeOut(accepted);
});

function tellUnsaved(error: unknown) {
  console.error('[Profile] 保存失败:', error);
  const { profiles, activeProfileId } = useProfileStore.getState();
  const description = profiles.find(({ id }) => id === activeProfileId)?.name;
  appToast.error('toast.saveFailed', undefined, { id: 'profile-not-saved', description });
}

/** From now on the active profile holds every change that its keyboard takes. */
export const keepActiveProfile = () => onChanged(async (keyboard, accepted) => {
  if (!isLocalProfileEnabled(keyboard.info?._productId)) return strikeOut(accepted);
  const name = namesOf(keyboard).at(-1)!;
  owed.set(name, together(owed.get(name), accepted));
  await catchUp(keyboard).catch(tellUnsaved);
});
