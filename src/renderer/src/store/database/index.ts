import type { DBCore, Table } from 'dexie';
import { outside } from '@/lib/outside';
import type { ComboKeyItem } from '@/store/comboKeys/types';
import type { CustomKeysRow } from '@/store/customKeys/types';
import type { HongMacrosRow } from '@/store/macros/types';
import type { MusicSettingsRow } from '@/store/music/types';
import type { DevicePositionRow, LastMaterialRow, PresetParamsRow } from '@/store/preview/types';
import type { DeviceProfileMeta, DeviceProfileRecord } from '@/store/profiles/types';
import { ReopeningDatabase } from './reopening';

/** What each version added. Versions only add tables, so an older database opens with all its records. */
const additions: readonly Record<string, string>[] = [
  { devices: 'id, updatedAt' },
  { materials: 'id, createdAt' },
  { userPreferences: 'id, updatedAt', devicePositions: 'deviceId, updatedAt' },
  { presetParams: 'presetId, updatedAt' },
  { musicSettings: 'productId, updatedAt' },
  { compareKeysSettings: 'productId, updatedAt' },
  { hongKeysSettings: 'productId, updatedAt' },
  { customKeysSettings: 'productId, updatedAt' },
  { deviceProfiles: 'id, scopeKey, updatedAt', deviceProfileMeta: 'scopeKey, updatedAt' },
];

/** A list that belongs to one keyboard model. */
export interface ProductItems<Item> {
  productId: number;
  items: Item[];
  updatedAt: number;
}

/** Every step counts as a wait outside the page until it has ended. */
const countSteps = (core: DBCore): DBCore => ({
  ...core,
  transaction: (...asked) => {
    const step = core.transaction(...asked) as unknown as IDBTransaction;
    void outside(new Promise((end) => ['complete', 'abort'].forEach((event) => step.addEventListener(event, end))));
    return step;
  },
});

/** Everything that outlives a run and belongs to a keyboard, a model or a material. */
export class KeyboardDatabase extends ReopeningDatabase {
  declare userPreferences: Table<LastMaterialRow, string>;
  declare devicePositions: Table<DevicePositionRow, string>;
  declare presetParams: Table<PresetParamsRow, string>;
  declare musicSettings: Table<MusicSettingsRow, number>;
  declare compareKeysSettings: Table<ProductItems<ComboKeyItem>, number>;
  declare hongKeysSettings: Table<HongMacrosRow, number>;
  declare customKeysSettings: Table<CustomKeysRow, number>;
  declare deviceProfiles: Table<DeviceProfileRecord, string>;
  declare deviceProfileMeta: Table<DeviceProfileMeta, string>;

  constructor() {
    super('keyboard-devices');
    additions.forEach((_, at) => this.version(at + 1).stores(Object.assign({}, ...additions.slice(0, at + 1))));
    this.use({ stack: 'dbcore', create: countSteps });
  }
}

export const db = new KeyboardDatabase();
