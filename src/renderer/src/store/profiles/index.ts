import { create } from 'zustand';
import { useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { runFullRefreshWithDriverSync } from '@/store/driverSync';
import { edit, onChanged } from '@/store/edits';
import { applyProfileToDevice } from './applyProfile';
import { loadScopeProfiles, saveRecord, saveScope } from './records';
import { getProfileScopeKey, isLocalProfileEnabled, PROFILE_MAX_COUNT } from './scope';
import { buildDefaultProfileData, snapshotCurrentDeviceData, toPatch } from './snapshot';
import type { DeviceProfileRecord, ProfileData, ProfilePatch } from './types';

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
let steps: Promise<unknown> = Promise.resolve();
function inOrder<T>(step: () => Promise<T>): Promise<T> {
  const result = steps.then(step);
  steps = result.catch(() => {});
  return result;
}

export const generateId = () =>
  globalThis.crypto?.randomUUID?.() ?? `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 10)}`;

function newRecord(scopeKey: string, name: string, data: ProfileData): DeviceProfileRecord {
  const now = Date.now();
  return { id: generateId(), scopeKey, name, data, createdAt: now, updatedAt: now };
}

const isFull = ({ profiles }: ProfileState) => profiles.length >= PROFILE_MAX_COUNT;

function patched(data: ProfileData, { keymap, ...parts }: ProfilePatch): ProfileData {
  return { ...data, ...parts, keymap: { ...data.keymap, ...keymap } };
}

/** Named copies of a keyboard's settings; the active one follows every change that is made here. */
export const useProfileStore = create<ProfileState & ProfileActions>()((set, get) => {
  const insert = async (scopeKey: string, record: DeviceProfileRecord, at: number) => {
    const profiles = get().profiles.toSpliced(at, 0, record);
    const activeProfileId = get().activeProfileId ?? record.id;
    await saveScope(scopeKey, { profiles, activeProfileId, put: record });
    set({ profiles });
    return record;
  };

  const activate = async (scopeKey: string, activeProfileId: string) => {
    await saveScope(scopeKey, { profiles: get().profiles, activeProfileId });
    set({ activeProfileId });
  };

  return {
    ...nothing,
    reset: () => set(nothing),

    init: (productId, snCode) => inOrder(async () => {
      if (!isLocalProfileEnabled(productId)) return set(nothing);
      const scopeKey = getProfileScopeKey(productId, snCode);
      const found = await loadScopeProfiles(scopeKey);
      if (found.profiles.length === 0) {
        const first = newRecord(scopeKey, 'Profile 1', snapshotCurrentDeviceData());
        found.profiles.push(first);
        found.activeProfileId = first.id;
        await saveScope(scopeKey, { ...found, put: first });
      } else if (!found.activeProfileId) {
        found.activeProfileId = found.profiles[0].id;
        await saveScope(scopeKey, found);
      }
      set({ scopeKey, ...found, isApplying: false });
    }),

    createProfile: async (name) => {
      const { scopeKey } = get();
      if (!scopeKey || isFull(get())) return undefined;
      const data = await buildDefaultProfileData();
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
      const next = { profiles: left, activeProfileId: activeProfileId === id ? left[0].id : activeProfileId };
      await saveScope(scopeKey, { ...next, remove: id });
      set(next);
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
      const { scopeKey, profiles, activeProfileId } = get();
      const { connectedDeviceId } = useActiveDeviceStore.getState();
      if (!scopeKey || id === activeProfileId || !profiles.some((profile) => profile.id === id)) return;
      if (!connectedDeviceId) return inOrder(() => activate(scopeKey, id));
      await edit([], async (keyboard) => {
        const profile = get().profiles.find((candidate) => candidate.id === id);
        if (get().scopeKey !== scopeKey || !profile) return;
        set({ isApplying: true });
        try {
          await applyProfileToDevice(keyboard, profile.data);
          await inOrder(() => activate(scopeKey, id));
          const isStale = () => useActiveDeviceStore.getState().connectedDeviceId !== connectedDeviceId;
          await runFullRefreshWithDriverSync(connectedDeviceId, isStale);
        } finally {
          keyboard.keepNothing();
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

onChanged(async (keyboard, accepted) => {
  if (keyboard.id !== useActiveDeviceStore.getState().connectedDeviceId) return;
  await useProfileStore.getState().patchActive(toPatch(accepted));
});

useActiveDeviceStore.subscribe(({ connectedDeviceId }, before) => {
  if (connectedDeviceId && connectedDeviceId !== before.connectedDeviceId) useProfileStore.getState().reset();
});
