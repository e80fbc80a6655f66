import { create } from 'zustand';
import {
  deleteUserMaterial,
  downloadNetworkMaterial,
  findUserPresetById,
  type MaterialDto,
  type NetworkMaterialDto,
  saveNetWorkMaterial,
  saveUserMaterial,
  updateUserPreset,
  type UserInfo,
  type UserMaterialRecord,
  validateUserMaterial,
} from '@/apis/service';
import { MaterialType, NetWorkMaterialStatus } from '@/data/materials';
import { turns } from '@/lib/newest';
import type { Evaluated } from '@/workers/presets';
import { renameInCode } from './copyCode';
import { evalPresetCode } from './evaluate';
import { NO_ICON, presetsOf, userEntries } from './records';
import { readStoredRecords, writeStoredRecords } from './storage';
import type { CodePreset, StoredPresetRecord, UserPreset } from './types';

interface UserPresetStore {
  userPresets: UserPreset[];
  storedRecords: StoredPresetRecord[];
  /** From the page's storage, for when the service has not answered. */
  loadUserStoredPresets(): Promise<void>;
  /** Whether the service accepts the code. */
  validateUserPreset(code: string): Promise<boolean>;
  /** Saves it as a material of the user; without a user it is only evaluated. An empty id: it was not stored. */
  importPresetFromCode(code: string, userId: string, backGround?: string): Promise<Evaluated>;
  patchStoredPresetBackGround(id: string, backGround: string): void;
  /** Submits it to the network library; false when the service did not take it. Fetch the list again afterwards. */
  uploadUserPreset(preset: Pick<UserPreset, 'id'>, submitter: Pick<UserInfo, 'id' | 'name'>): Promise<boolean>;
  downloadNetworkMaterial(id: string, userId: string): Promise<true>;
  findUserPresetById(id: string): Promise<UserMaterialRecord | undefined>;
  /** An empty `backGround` clears the picture, any other keeps it. Fetch the list again afterwards. */
  editUserPreset(code: string, id: string, backGround?: string): Promise<Evaluated>;
  /** Replaces the list; gives the ids that became presets. */
  setStoredRecordsFromApi(records: readonly UserMaterialRecord[]): Promise<Set<string>>;
  /** Only on the service: fetch the list again afterwards. */
  removeUserPreset(ids: readonly string[]): Promise<void>;
  duplicateUserPreset(id: string): Promise<CodePreset | null>;
  getStoredRecord(id: string): StoredPresetRecord | undefined;
  /** For signing out. Leaves the page's storage alone. */
  clear(): void;
}

/** Reading presets takes a moment: what a newer list, or signing out, has overtaken is dropped. */
const changes = turns();

const dtoOf = (preset: CodePreset, code: string): MaterialDto => ({
  name: preset.name,
  description: preset.description,
  icon: preset.icon,
  ...(preset.category ? { category: preset.category } : {}),
  code,
  type: MaterialType.hybridMusicPreset,
});

/** What the service has saved. Where its answer says nothing, the preset itself does. */
const recordOf = (
  saved: UserMaterialRecord,
  preset: CodePreset,
  sent: { code: string; userId: string; backGround: string },
): UserMaterialRecord => ({
  ...sent,
  id: saved.id,
  name: saved.name || preset.name,
  icon: saved.icon || preset.icon,
  description: saved.description || preset.description,
  category: saved.category ?? preset.category,
  userId: saved.userId || sent.userId,
  type: MaterialType.hybridMusicPreset,
  createTime: saved.createTime ?? Date.now(),
  updateTime: saved.updateTime,
  isFromNet: saved.isFromNet,
  isUpload: saved.isUpload,
});

const submissionOf = (
  record: StoredPresetRecord,
  submitter: Pick<UserInfo, 'id' | 'name'>,
): NetworkMaterialDto => ({
  name: record.name,
  userMaterialId: record.id,
  isOfficial: false,
  status: NetWorkMaterialStatus.Pending.value,
  category: record.category,
  code: record.code,
  description: record.description || '',
  icon: record.icon || NO_ICON,
  type: MaterialType.hybridMusicPreset,
  creator: submitter.name,
  userId: submitter.id,
  backGround: record.backGround || '',
});

function failed(log: string, error: unknown): { error: string } {
  console.error(log, error);
  return { error: (error instanceof Error && error.message) || '未知错误' };
}

export const useUserImperativePresetsStore = create<UserPresetStore>()((set, get) => ({
  userPresets: [],
  storedRecords: [],

  async loadUserStoredPresets() {
    const isNewest = changes();
    const storedRecords = readStoredRecords();
    const userPresets = await presetsOf<StoredPresetRecord, UserPreset>(storedRecords, ({ isFromNet }) => ({
      isFromNet,
    }));
    if (isNewest()) set({ storedRecords, userPresets });
  },

  async validateUserPreset(code) {
    try {
      return await validateUserMaterial(code);
    } catch (error) {
      console.error('校验预设失败', error);
      throw error;
    }
  },

  async importPresetFromCode(code, userId, backGround = '') {
    const result = await evalPresetCode(code);
    if (!result.preset || !userId) return result;
    const { preset } = result;
    try {
      const dto = { ...dtoOf(preset, code), userId, objects: '', timeline: '', thumbnail: '', backGround } as const;
      const saved = await saveUserMaterial(dto, userId);
      if (saved.id) {
        const others = get().storedRecords.filter(({ id }) => id !== saved.id);
        await get().setStoredRecordsFromApi([...others, recordOf(saved, preset, { code, userId, backGround })]);
      }
      return { preset: { ...preset, id: saved.id } };
    } catch (error) {
      return failed('导入预设失败', error);
    }
  },

  patchStoredPresetBackGround(id, backGround) {
    const patch = <T extends { id: string }>(list: T[]) =>
      list.map((item) => (item.id === id ? { ...item, backGround } : item));
    set(({ storedRecords, userPresets }) => ({ storedRecords: patch(storedRecords), userPresets: patch(userPresets) }));
    writeStoredRecords(get().storedRecords);
  },

  async uploadUserPreset({ id }, submitter) {
    if (!id) throw new Error('预设ID不存在');
    const record = get().getStoredRecord(id);
    if (!record?.code?.trim()) throw new Error('请输入预设代码');
    if (!await get().validateUserPreset(record.code)) throw new Error('素材无效');
    if (get().getStoredRecord(id)?.isUpload) throw new Error('该素材已上传过,请勿重复上传');
    const dto = submissionOf(record, submitter);
    try {
      await saveNetWorkMaterial(dto);
      await updateUserPreset(id, { ...dto, isUpload: true });
      return true;
    } catch (error) {
      console.error('上传失败', error);
      return false;
    }
  },

  async downloadNetworkMaterial(id, userId) {
    await downloadNetworkMaterial(id, userId);
    return true;
  },

  findUserPresetById: async (id) => (id ? findUserPresetById(id) : undefined),

  async editUserPreset(code, id, backGround) {
    const record = get().getStoredRecord(id);
    const result = await evalPresetCode(code);
    if (!result.preset) return result;
    try {
      const userId = record?.userId || '';
      const dto = { ...dtoOf(result.preset, code), userId, ...(backGround === '' ? { backGround } : {}) };
      if (record && userId) await updateUserPreset(record.id, dto);
      return { preset: { ...result.preset, id: record?.id ?? '' } };
    } catch (error) {
      return failed('编辑预设失败', error);
    }
  },

  async setStoredRecordsFromApi(records) {
    const isNewest = changes();
    const entries = await userEntries(records);
    if (isNewest()) {
      const all = [...entries.values()];
      const storedRecords = all.map(({ stored }) => stored);
      writeStoredRecords(storedRecords);
      set({ storedRecords, userPresets: all.map(({ preset }) => preset) });
    }
    return new Set(entries.keys());
  },

  async removeUserPreset(ids) {
    await deleteUserMaterial(ids);
  },

  async duplicateUserPreset(id) {
    const record = get().getStoredRecord(id);
    if (!record) return null;
    const code = renameInCode(record.code, record.name, `${record.name} (副本)`);
    const { preset } = await get().importPresetFromCode(code, record.userId || '', record.backGround?.trim() || '');
    return preset ?? null;
  },

  getStoredRecord: (id) => get().storedRecords.find((record) => record.id === id),

  clear() {
    changes();
    set({ userPresets: [], storedRecords: [] });
  },
}));
