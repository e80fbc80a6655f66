import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import {
  accessToken,
  answerForSession,
  getNetWorkMaterials,
  getUserMaterials,
  getUserProfile,
  type NetworkMaterialQuery,
  nobody,
  type PageParams,
  session,
  SessionEnded,
  type UserInfo,
  userInfoIn,
  type UserMaterialQuery,
  type UserMaterialRecord,
} from '@/apis/service';
import { isStoredPresetRecord, type NetworkMaterialSortType } from '@/data/materials';
import { turns } from '@/lib/newest';
import { forget } from '@/lib/storage';
import { MATERIALS_ENTRY, useMaterialStore } from '@/store/materials';
import { useNetworkImperativePresetsStore, useUserImperativePresetsStore } from '@/store/presets';
import { USER_PRESETS_ENTRY } from '@/store/presets/storage';
import { userPreferenceService } from '@/store/preview';
import { type Look, moment } from '@/store/saved';
import { recordStorage } from '@/store/settings/recordStorage';

interface Session {
  userInfo: UserInfo;
  isLogin: boolean;
  materialsTotal: number;
}

interface UserStore extends Session {
  setIsLogin(isLogin: boolean): void;
  setUserInfo(fields: Partial<UserInfo>): void;
  /** Fetches the profile of whoever the access token names, and signs in. */
  getUserInfo(): Promise<UserInfo>;
  /** Ends the session here. The service needs no word of it. */
  logout(): void;
  /**
   * Fills the stores of the user's presets and materials. Gives the number of all that match; nothing when signed out,
   * or when a newer fetch has begun: its answer counts.
   */
  fetchMaterials(userId: string, pageParams: PageParams, filters?: UserMaterialQuery): Promise<number | undefined>;
  /**
   * Beside that part, which stays as it is: all that the user has. Fails when the service does not give it. What a newer
   * fetch or the end of the session has overtaken does not.
   */
  fetchAllMaterials(): Promise<void>;
  /** The same for the network library, which needs no sign-in. */
  fetchNetWorkMaterials(
    pageParams: PageParams,
    filters?: NetworkMaterialQuery,
    sortType?: NetworkMaterialSortType,
  ): Promise<number | undefined>;
  clearClientStoresOnLogout(): void;
  /** `logout`, complete when the token is gone too. */
  clearLoginState(): Promise<void>;
}

const USER_ENTRY = 'user-store';
const userFetches = turns();
const wholeFetches = turns();
const networkFetches = turns();

/** What a newer fetch or the end of the session has overtaken is no failure: whoever asked shows something else. */
function passOn(log: string, error: unknown, isNewest: () => boolean): undefined {
  if (error instanceof SessionEnded || !isNewest()) return undefined;
  console.error(log, error);
  throw error;
}

/** The most that the library asks for at once. */
const PAGE = 50;

async function readAll(userId: string): Promise<UserMaterialRecord[]> {
  const all: UserMaterialRecord[] = [];
  for (let current = 1;; current++) {
    const { records, total = 0 } = await getUserMaterials(userId, { current, size: PAGE });
    all.push(...records);
    if (!records.length || all.length >= total) return all;
  }
}

/** Fills the stores of the user's presets and materials, unless something has overtaken these records. */
async function hand(
  records: readonly UserMaterialRecord[],
  asked: number,
  looks: readonly Look[],
  isNewest: () => boolean,
): Promise<void> {
  if (!isNewest()) return;
  const { setStoredRecordsFromApi } = useUserImperativePresetsStore.getState();
  await setStoredRecordsFromApi(records.filter(isStoredPresetRecord), asked, looks);
  if (!isNewest()) return;
  // Together: what stands behind the presets would move away from under the pointer.
  const drawn = records.filter((record) => !isStoredPresetRecord(record));
  useMaterialStore.getState().setMaterialsFromApi(drawn, asked, looks);
}

/** Whatever the last user saved, as far as it is stored here. */
function forgetEntries(): void {
  userPreferenceService.clearLastMaterial().catch((error) => console.warn('What played last is still stored:', error));
  for (const entry of [USER_ENTRY, USER_PRESETS_ENTRY, MATERIALS_ENTRY]) forget(entry);
}

export const useUserStore = create<UserStore>()(persist<UserStore, [], [], Session>((set, get) => ({
  userInfo: { ...nobody },
  isLogin: false,
  materialsTotal: 0,
  setIsLogin: (isLogin) => set({ isLogin }),
  setUserInfo: (fields) => set(({ userInfo }) => ({ userInfo: { ...userInfo, ...fields } })),

  async getUserInfo() {
    const userInfo = await getUserProfile();
    const { id } = get().userInfo;
    // Somebody else signed in without signing out first.
    if (id && id !== userInfo.id) {
      forgetEntries();
      get().clearClientStoresOnLogout();
    }
    set({ userInfo, isLogin: true });
    return userInfo;
  },

  logout: () => void get().clearLoginState(),

  async clearLoginState() {
    session.end();
    const forgotten = accessToken.write('').catch((error) => console.error('The access token was not removed:', error));
    forgetEntries();
    get().clearClientStoresOnLogout();
    set({ isLogin: false, userInfo: { ...nobody } });
    await forgotten;
  },

  clearClientStoresOnLogout() {
    // What is being read belongs to whoever asked for it.
    for (const overtake of [userFetches, wholeFetches, networkFetches]) overtake();
    useMaterialStore.getState().clear();
    useUserImperativePresetsStore.getState().clear();
    useNetworkImperativePresetsStore.getState().clear();
  },

  async fetchMaterials(userId, pageParams, filters = {}) {
    if (!get().isLogin) return undefined;
    const isNewest = userFetches();
    const asked = moment();
    try {
      const { records, total = 0 } = await getUserMaterials(userId, pageParams, filters);
      const isWhole = records.length === total && !Object.keys(filters).length;
      await hand(records, asked, isWhole ? ['part', 'all'] : ['part'], isNewest);
      return isNewest() ? total : undefined;
    } catch (error) {
      return passOn('获取用户素材列表失败:', error, isNewest);
    }
  },

  async fetchAllMaterials() {
    const { isLogin, userInfo } = get();
    if (!isLogin) return;
    const isNewest = wholeFetches();
    const asked = moment();
    try {
      await hand(await readAll(userInfo.id), asked, ['all'], isNewest);
    } catch (error) {
      passOn('获取用户素材列表失败:', error, isNewest);
    }
  },

  async fetchNetWorkMaterials(pageParams, filters, sortType) {
    const isNewest = networkFetches();
    try {
      const { records, total = 0 } = await getNetWorkMaterials(pageParams, filters, sortType);
      if (!isNewest()) return undefined;
      await useNetworkImperativePresetsStore.getState().setNetworkStoredRecordsFromApi(
        records.filter(isStoredPresetRecord),
      );
      return isNewest() ? total : undefined;
    } catch (error) {
      return passOn('获取网络素材列表失败:', error, isNewest);
    }
  },
}), {
  name: USER_ENTRY,
  storage: recordStorage(),
  partialize: ({ userInfo, isLogin, materialsTotal }) => ({ userInfo, isLogin, materialsTotal }),
  merge: (stored, current) => {
    const { userInfo, isLogin, materialsTotal } = (stored ?? {}) as Partial<Session>;
    return {
      ...current,
      userInfo: userInfoIn(userInfo),
      isLogin: isLogin === true,
      materialsTotal: typeof materialsTotal === 'number' ? materialsTotal : 0,
    };
  },
}));

/** The program's start says who answers when the service ends the session. */
export const watchSession = () => answerForSession({
  isSignedIn: () => useUserStore.getState().isLogin,
  clearLoginState: () => useUserStore.getState().clearLoginState(),
});
