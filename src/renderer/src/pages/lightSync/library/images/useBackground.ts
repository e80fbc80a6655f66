import { useState } from 'react';
import { updateMaterialBackGround } from '@/apis/service';
import { appToast } from '@/locales/appToast';
import { useUserImperativePresetsStore } from '@/store/presets';
import { useUserStore } from '@/store/user';
import { isTold } from '../model/acts';
import { useObjectUrl } from './useObjectUrl';

/** Runs after an item was saved, so its failure takes nothing back. */
async function upload(id: string, file: File): Promise<void> {
  const form = new FormData();
  form.append('file', file);
  try {
    const address = await updateMaterialBackGround(id, form);
    if (address) useUserImperativePresetsStore.getState().patchStoredPresetBackGround(id, address);
  } catch (error) {
    if (isTold(error)) return;
    console.error('上传素材背景图失败:', error);
    appToast.error('toast.materialSavedBgUploadFailed');
  }
}

/** The picture that a dialog gives an item: `stored` is the address of the one that it has. */
export function useBackground(stored: string) {
  const [remoteUrl, setRemoteUrl] = useState(stored);
  const [file, setFile] = useState<File | null>(null);
  const isLogin = useUserStore((user) => user.isLogin);
  const objectUrl = useObjectUrl(file);
  const choose = (next: File | null) => {
    setFile(next);
    setRemoteUrl('');
  };
  return {
    isLogin,
    objectUrl,
    remoteUrl,
    hasLocalFile: file !== null,
    isChanged: file !== null || remoteUrl !== stored,
    /** What the item had is to go, and nothing comes in its place. */
    isCleared: file === null && remoteUrl !== stored,
    beforeUpload: (next: File) => {
      if (isLogin) choose(next);
      else appToast.error('toast.pleaseLogin');
    },
    onClear: () => choose(null),
    /** Uploads the file that was chosen, if there is one. */
    handleSetMaterialBackground: async (id: string) => {
      if (file && id) await upload(id, file);
    },
  };
}

export type Background = ReturnType<typeof useBackground>;
