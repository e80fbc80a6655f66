import { db } from '@/store/database';
import { toByte } from '@shared/protocol';
import { areasOf, profileOf } from './snapshot';
import type { DeviceProfileRecord, ProfileData } from './types';

export const generateId = () =>
  globalThis.crypto?.randomUUID?.() ?? `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 10)}`;

export function newRecord(scopeKey: string, name: string, data: ProfileData): DeviceProfileRecord {
  const now = Date.now();
  return { id: generateId(), scopeKey, name, data, createdAt: now, updatedAt: now };
}

/** Older programs stored some bytes as texts, and some parts not at all. A damaged profile stays as it is. */
function inBytes(record: DeviceProfileRecord): DeviceProfileRecord {
  try {
    return { ...record, data: { ...record.data, ...profileOf((area) => areasOf(record.data)[area]?.map(toByte)) } };
  } catch {
    return record;
  }
}

interface ScopeProfiles {
  profiles: DeviceProfileRecord[];
  activeProfileId: string | null;
}

function inOrder(profiles: readonly DeviceProfileRecord[], order: readonly string[]): DeviceProfileRecord[] {
  const rank = new Map([...new Set(order)].map((id, at) => [id, at]));
  const place = ({ id }: DeviceProfileRecord) => rank.get(id) ?? order.length;
  return [...profiles].sort((a, b) => place(a) - place(b));
}

/** An active id that names no profile counts as none. */
export async function loadScopeProfiles(scopeKey: string): Promise<ScopeProfiles> {
  return db.transaction('r', db.deviceProfiles, db.deviceProfileMeta, async () => {
    const meta = await db.deviceProfileMeta.get(scopeKey);
    const found = await db.deviceProfiles.where('scopeKey').equals(scopeKey).toArray();
    const profiles = inOrder(found.map(inBytes), meta?.order ?? []);
    const active = profiles.find(({ id }) => id === meta?.activeProfileId);
    return { profiles, activeProfileId: active?.id ?? null };
  });
}

/** Nothing when the database does not tell. */
export const storedActive = (scopeKey: string): Promise<string | undefined> =>
  db.deviceProfileMeta.get(scopeKey).then((meta) => meta?.activeProfileId, () => undefined);

interface RecordChange {
  put?: DeviceProfileRecord;
  remove?: string;
}

/** Order and active id, in one step with the record that comes or goes: so the active id always names a profile. */
export async function persistMeta(
  scopeKey: string,
  activeProfileId: string,
  profiles: readonly DeviceProfileRecord[],
  { put, remove }: RecordChange = {},
): Promise<void> {
  const meta = { scopeKey, activeProfileId, order: profiles.map(({ id }) => id), updatedAt: Date.now() };
  await db.transaction('rw', db.deviceProfiles, db.deviceProfileMeta, async () => {
    if (put) await db.deviceProfiles.put(put);
    if (remove) await db.deviceProfiles.delete(remove);
    await db.deviceProfileMeta.put(meta);
  });
}

export const saveRecord = (record: DeviceProfileRecord) => db.deviceProfiles.put(record);
