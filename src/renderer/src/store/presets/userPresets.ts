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
import { markAsForeign } from '@/data/presets';
import { userPreferenceService } from '@/store/preview';
import { type Look, moment, SavedRecords } from '@/store/saved';
import type { Evaluated } from '@/workers/presets';
import { renameInCode } from './copyCode';
import { evalPresetCode } from './evaluate';
import { entryOf, NO_ICON, userEntries } from './records';
import { readStoredRecords, writeStoredRecords } from './storage';
import type { CodePreset, StoredPresetRecord, UserPreset } from './types';

interface UserPresetStore {
  /** The part of them that was fetched last. */
  userPresets: UserPreset[];
  /** This and the next hold each one that is known of, whatever part the library looks at. */
  allPresets: UserPreset[];
  storedRecords: StoredPresetRecord[];
  /** Until then nobody knows whether there are any. */
  areRead: boolean;
  /** Counts what the service has copied into the user's materials: lists that were asked for before lack it. */
  downloads: number;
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
  /** As the service has it now: it may have been changed on another computer. Nothing when the service does not tell. */
  findUserPresetById(id: string): Promise<UserMaterialRecord | undefined>;
  /**
   * An empty `backGround` clears the picture, any other keeps it. `known` is the code that the edit began with: nothing is
   * saved when the service has another one by now.
   */
  editUserPreset(
    code: string,
    id: string,
    backGround?: string,
    known?: string,
  ): Promise<Evaluated & { isOvertaken?: boolean }>;
  /**
   * Replaces the lists, unless told which; gives the ids that became presets. `asked` is the moment before the service was
   * asked for them.
   */
  setStoredRecordsFromApi(
    records: readonly UserMaterialRecord[],
    asked?: number,
    looks?: readonly Look[],
  ): Promise<Set<string>>;
  /** Fetch the list again afterwards: another page of it may move up. */
  removeUserPreset(ids: readonly string[]): Promise<void>;
  duplicateUserPreset(id: string): Promise<CodePreset | null>;
  /** This and the next also give what the last list did not hold. */
  getUserPreset(id: string): UserPreset | undefined;
  getStoredRecord(id: string): StoredPresetRecord | undefined;
  /** For signing out. Leaves the page's storage alone. */
  clear(): void;
}

interface OwnPreset {
  id: string;
  /** Missing when its code could not be read. */
  preset?: UserPreset;
  stored: StoredPresetRecord;
}

const saved = new SavedRecords<OwnPreset>();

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
  return { error: (error instanceof Error && error.message) || '无法连接素材服务' };
}

function show(): StoredPresetRecord[] {
  const presetsOf = (list: readonly OwnPreset[]) => list.flatMap(({ preset }) => preset ?? []);
  const all = saved.list('all');
  const storedRecords = all.map(({ stored }) => stored);
  useUserImperativePresetsStore.setState({
    storedRecords,
    userPresets: presetsOf(saved.list()),
    allPresets: presetsOf(all),
    areRead: true,
  });
  return storedRecords;
}

const showAndStore = () => writeStoredRecords(show());

/** A change is seen at once; one that the service refuses is taken back. */
async function update(id: string, changes: Partial<OwnPreset>, send: (own: OwnPreset) => Promise<unknown>) {
  const answer = saved.save(id, changes, send);
  showAndStore();
  try {
    await answer;
  } catch (error) {
    saved.takeBack(id);
    if (saved.get(id)) showAndStore();
    throw error;
  }
}

export const useUserImperativePresetsStore = create<UserPresetStore>()((set, get) => ({
  userPresets: [],
  allPresets: [],
  storedRecords: [],
  areRead: false,
  downloads: 0,

  async loadUserStoredPresets() {
    const records = readStoredRecords();
    const entries = await userEntries(records);
    saved.setList(records.map((stored) => ({ id: stored.id, stored, preset: entries.get(stored.id)?.preset })), 0);
    show();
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
      const answer = await saveUserMaterial(dto, userId);
      saved.add({ id: answer.id, ...entryOf(preset, recordOf(answer, preset, { code, userId, backGround })) });
      showAndStore();
      return { preset: { ...preset, id: answer.id } };
    } catch (error) {
      return failed('导入预设失败', error);
    }
  },

  patchStoredPresetBackGround(id, backGround) {
    const own = saved.get(id);
    if (!own) return;
    const { preset, stored } = own;
    saved.change(id, { preset: preset && { ...preset, backGround }, stored: { ...stored, backGround } });
    showAndStore();
  },

  async uploadUserPreset({ id }, submitter) {
    if (!id) throw new Error('预设ID不存在');
    if (get().getStoredRecord(id)) await get().findUserPresetById(id);
    const record = get().getStoredRecord(id);
    if (!record?.code?.trim()) throw new Error('请输入预设代码');
    if (!await get().validateUserPreset(record.code)) throw new Error('素材无效');
    if (get().getStoredRecord(id)?.isUpload) throw new Error('该素材已上传过,请勿重复上传');
    try {
      await saveNetWorkMaterial(submissionOf(record, submitter));
    } catch (error) {
      console.error('上传失败', error);
      return false;
    }
    const stored = { ...(get().getStoredRecord(id) ?? record), isUpload: true };
    const mark = (own: OwnPreset) => updateUserPreset(id, { ...submissionOf(own.stored, submitter), isUpload: true });
    // Whoever heard of a failure now would submit it twice.
    await update(id, { stored }, mark).catch((error) => console.error('What was submitted is not marked so:', error));
    return true;
  },

  async downloadNetworkMaterial(id, userId) {
    await downloadNetworkMaterial(id, userId);
    set(({ downloads }) => ({ downloads: downloads + 1 }));
    return true;
  },

  async findUserPresetById(id) {
    if (!id) return undefined;
    const asked = moment();
    const record = await findUserPresetById(id);
    if (!record) return undefined;
    const entry = (await userEntries([record])).get(id);
    if (entry) saved.learn({ id, ...entry }, asked);
    saved.takeBack(id);
    showAndStore();
    return record;
  },

  async editUserPreset(code, id, backGround, known) {
    const result = await evalPresetCode(code);
    if (!result.preset) return result;
    try {
      const now = known === undefined ? undefined : await get().findUserPresetById(id);
      if (now && now.code !== known && now.code !== code) return { error: '', isOvertaken: true };
      const record = get().getStoredRecord(id);
      const userId = record?.userId || '';
      const changes = backGround === '' ? { backGround } : {};
      if (record && userId) {
        const edited = entryOf(result.preset, { ...record, ...dtoOf(result.preset, code), ...changes });
        await update(
          id,
          edited,
          ({ preset, stored }) => updateUserPreset(id, { ...dtoOf(preset!, stored.code), userId, ...changes }),
        );
      }
      return { preset: { ...result.preset, id: record?.id ?? '' } };
    } catch (error) {
      return failed('编辑预设失败', error);
    }
  },

  async setStoredRecordsFromApi(records, asked = moment(), looks) {
    const entries = await userEntries(records);
    saved.setList([...entries].map(([id, entry]) => ({ id, ...entry })), asked, looks);
    showAndStore();
    return new Set(entries.keys());
  },

  async removeUserPreset(ids) {
    await deleteUserMaterial(ids);
    saved.delete(ids);
    showAndStore();
  },

  async duplicateUserPreset(id) {
    const record = get().getStoredRecord(id);
    if (!record) return null;
    const original = record.isFromNet ? markAsForeign(record.code) : record.code;
    const code = renameInCode(original, record.name, `${record.name} (副本)`);
    const { preset } = await get().importPresetFromCode(code, record.userId || '', record.backGround?.trim() || '');
    if (!preset) return null;
    await userPreferenceService.copyPresetParams(id, preset.id)
      .catch((error) => console.error('复制预设参数失败:', error));
    return preset;
  },

  getUserPreset: (id) => saved.get(id)?.preset,
  getStoredRecord: (id) => saved.get(id)?.stored,

  clear() {
    saved.clear();
    show();
  },
}));
