import { create } from 'zustand';
import { useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { runFullRefreshWithDriverSync } from '@/store/device/refresh';
import { activeConnection, edit, onChanged, type Turn } from '@/store/edits';
import { inLine } from '@shared/promises';
import { applyProfileToDevice } from './applyProfile';
import { loadScopeProfiles, newRecord, persistMeta, saveRecord } from './records';
import { getProfileScopeKey, isLocalProfileEnabled, PROFILE_MAX_COUNT } from './scope';
import { buildDefaultProfileData, patched, profileOf, readForProfile, snapshotCurrentDeviceData } from './snapshot';
import type { DeviceProfileRecord, ProfilePatch } from './types';

export { generateId } from './records';
export * from './scope';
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
  patchActive(patch: ProfilePatch): Promise<void>;
}

const nothing: ProfileState = { scopeKey: null, profiles: [], activeProfileId: null, isApplying: false };

/** Every step works on what the one before it left. No step waits for the keyboard's queue of changes. */
const inOrder = inLine();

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

  const activate = (scopeKey: string, activeProfileId: string) => inOrder(async () => {
    const { scopeKey: current, profiles } = get();
    const isThere = current === scopeKey && profiles.some(({ id }) => id === activeProfileId);
    if (!isThere) throw new Error('The profile does not exist any more');
    await persistMeta(scopeKey, activeProfileId, profiles);
    set({ activeProfileId });
  });

  /** Either the keyboard holds the profile and the profile is the active one, or everything is as it was. */
  const apply = async (keyboard: Turn, { scopeKey, id, data }: DeviceProfileRecord) => {
    try {
      const refusal = await applyProfileToDevice(keyboard, data);
      await activate(scopeKey, id);
      keyboard.keepNothing();
      return refusal;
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
      if (profiles.length === 0) await readForProfile(keyboard);
      return inOrder(async () => {
        const found = await loadScopeProfiles(scopeKey);
        if (!keyboard.isInUse()) return;
        const captured = found.profiles.length === 0
          ? newRecord(scopeKey, 'Profile 1', snapshotCurrentDeviceData(keyboard)) : undefined;
        const stored = captured ? [captured] : found.profiles;
        const activeProfileId = found.activeProfileId ?? stored[0].id;
        if (!found.activeProfileId) await persistMeta(scopeKey, activeProfileId, stored, { put: captured });
        set({ scopeKey, profiles: stored, activeProfileId, isApplying: false });
      });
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
      const next = !activeProfileId || activeProfileId === id ? left[0].id : activeProfileId;
      await persistMeta(scopeKey, next, left, { remove: id });
      set({ profiles: left, activeProfileId: next });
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
      const { scopeKey, activeProfileId } = get();
      const connectedDeviceId = connectedId();
      const find = () => get().profiles.find((profile) => profile.id === id);
      if (!scopeKey || id === activeProfileId || !find()) return;
      if (!connectedDeviceId) return activate(scopeKey, id);
      await edit([], async (keyboard) => {
        const profile = find();
        if (!profile || id === get().activeProfileId) return;
        set({ isApplying: true });
        try {
          const refusal = await apply(keyboard, profile);
          await runFullRefreshWithDriverSync(connectedDeviceId, () => connectedId() !== connectedDeviceId);
          if (refusal) throw refusal;
        } finally {
          set({ isApplying: false });
        }
      });
    },

    patchActive: (patch) => inOrder(async () => {
      const { isApplying, scopeKey, profiles, activeProfileId } = get();
      const active = profiles.find(({ id }) => id === activeProfileId);
      const productId = useDeviceInfoStore.getState().deviceInfoData._productId;
      if (isApplying || !scopeKey || !active || !isLocalProfileEnabled(productId)) return;
      const next = { ...active, data: patched(active.data, patch), updatedAt: Date.now() };
      await saveRecord(next);
      set({ profiles: profiles.map((profile) => (profile === active ? next : profile)) });
    }),
  };
});

/** From now on the active profile holds every change that its keyboard takes. */
export const keepActiveProfile = () => onChanged(async (keyboard, accepted) => {
  if (keyboard.id === connectedId()) await useProfileStore.getState().patchActive(profileOf((area) => accepted[area]));
});
