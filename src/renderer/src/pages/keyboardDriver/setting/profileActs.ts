/*
 * Carries out the changes to profiles that the settings page asks for and reports how they went.
 * Each function calls the profile store and hands the promise to `tell` with its log text and
 * messages. Creating and duplicating share `add`, which checks for room and lets only one of them
 * run at a time.
 */
import { appToast } from '@/locales/appToast';
import { tell, type Telling } from '@/store/edits';
import { type DeviceProfileRecord, PROFILE_MAX_COUNT, useProfileStore } from '@/store/profiles';

type Profile = Pick<DeviceProfileRecord, 'id' | 'name'>;

/**
 * Reads the state at the moment of the call, so these functions work outside of components and see
 * the current profiles.
 */
const store = () => useProfileStore.getState();

/**
 * Shared by creating and duplicating: while one is under way, a call of either is dropped without
 * a message.
 */
let isAdding = false;

/**
 * Tells the name that the new profile has got. None comes when the store had no room for it, nor a second one by a
 * double click.
 */
async function add(
  make: () => Promise<DeviceProfileRecord | undefined>,
  done: 'toast.profileCreated' | 'toast.profileDuplicated',
  telling: Telling,
) {
  // Checked against the store at the time of the call, whereas the buttons go by the last
  // rendering.
  if (store().profiles.length >= PROFILE_MAX_COUNT)
    return appToast.warning('toast.profileMaxCount', { count: PROFILE_MAX_COUNT });
  if (isAdding) return;
  isAdding = true;
  await tell(make().then((made) => made && appToast.success(done, { name: made.name }, { id: done })), telling);
  isAdding = false;
}

/**
 * The store's function is passed on detached, so it must not rely on `this`.
 */
export const createProfile = () =>
  add(
    store().createProfile,
    'toast.profileCreated',
    { log: '[Profile] 新增失败:', failure: 'toast.profileCreateFailed' },
  );

export const duplicateProfile = (id: string) =>
  add(
    () => store().duplicateProfile(id),
    'toast.profileDuplicated',
    { log: '[Profile] 复制失败:', failure: 'toast.copyFailed' },
  );

export const renameProfile = (id: string, name: string) =>
  tell(store().renameProfile(id, name), { log: '[Profile] 重命名失败:', failure: 'toast.profileRenameFailed' });

/**
 * The name comes from the caller's copy, since the record is gone by the time the message is
 * shown.
 */
export const deleteProfile = ({ id, name }: Profile) => tell(store().removeProfile(id), {
  log: '[Profile] 删除失败:',
  failure: 'toast.profileDeleteFailed',
  success: { text: 'toast.profileDeleted', values: { name } },
});

export const switchProfile = ({ id, name }: Profile) => tell(store().switchTo(id), {
  log: '[Profile] 切换失败:',
  failure: 'toast.profileSwitchFailed',
  success: { text: 'toast.profileSwitched', values: { name } },
});
