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
} from '@/apis/service';
import { isStoredPresetRecord, type NetworkMaterialSortType } from '@/data/materials';
import { turns } from '@/lib/newest';
import { forget } from '@/lib/storage';
import { MATERIALS_ENTRY, useMaterialStore } from '@/store/materials';
import { useNetworkImperativePresetsStore, useUserImperativePresetsStore } from '@/store/presets';
import { USER_PRESETS_ENTRY } from '@/store/presets/storage';
import { userPreferenceService } from '@/store/preview';
import { moment } from '@/store/saved';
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
const networkFetches = turns();

/** What a newer fetch or the end of the session has overtaken is no failure: whoever asked shows something else. */
function passOn(log: string, error: unknown, isNewest: () => boolean): undefined {
  if (error instanceof SessionEnded || !isNewest()) return undefined;
  console.error(log, error);
  throw error;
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
    userFetches();
    networkFetches();
    useMaterialStore.getState().clear();
    useUserImperativePresetsStore.getState().clear();
    useNetworkImperativePresetsStore.getState().clear();
  },

  async fetchMaterials(userId, pageParams, filters) {
    if (!get().isLogin) return undefined;
    const isNewest = userFetches();
    const asked = moment();
    try {
      const { records, total = 0 } = await getUserMaterials(userId, pageParams, filters);
      if (!isNewest()) return undefined;
      const { setStoredRecordsFromApi } = useUserImperativePresetsStore.getState();
      await setStoredRecordsFromApi(records.filter(isStoredPresetRecord), asked);
      if (!isNewest()) return undefined;
      // Together: what stands behind the presets would move away from under the pointer.
      const drawn = records.filter((record) => !isStoredPresetRecord(record));
      useMaterialStore.getState().setMaterialsFromApi(drawn, asked);
      return total;
    } catch (error) {
      return passOn('获取用户素材列表失败:', error, isNewest);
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
