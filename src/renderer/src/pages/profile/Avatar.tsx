import { Camera, User } from 'lucide-react';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { updateUserAvatar } from '@/apis/service';
import { Spinner } from '@/components/ui';
import { IMAGE_UPLOAD_ACCEPT, validateImageUploadFile } from '@/lib/imageUpload';
import { appToast } from '@/locales/appToast';
import { tell } from '@/store/edits';
import { useUserStore } from '@/store/user';
import './avatar.css';

async function upload(file: File): Promise<void> {
  const form = new FormData();
  form.append('file', file);
  const avatarByUser = await updateUserAvatar(form);
  if (!avatarByUser) throw new Error('响应缺少头像地址');
  useUserStore.getState().setUserInfo({ avatarByUser });
}

/** The user's picture, and the button that changes it. */
export function Avatar() {
  const { t } = useTranslation();
  const { avatar, avatarByUser } = useUserStore(({ userInfo }) => userInfo);
  const isLogin = useUserStore((user) => user.isLogin);
  const chooser = useRef<HTMLInputElement>(null);
  const [isBusy, setBusy] = useState(false);
  const [missing, setMissing] = useState('');
  const address = avatarByUser || avatar;

  const choose = async ({ target }: { target: HTMLInputElement }) => {
    const file = target.files?.[0];
    // The same file can be chosen again.
    target.value = '';
    if (!file || isBusy) return;
    const check = validateImageUploadFile(file);
    if (!check.ok) return appToast.raw('error', check.message);
    setBusy(true);
    await tell(upload(file), {
      log: 'The avatar was not changed:',
      failure: 'toast.avatarUploadFailed',
      success: { text: 'toast.avatarUpdateSuccess' },
    });
    setBusy(false);
  };
  return (
    <div className="profile-avatar">
      <button
        type="button"
        aria-label={t('profile.tapToChangeAvatar')}
        aria-busy={isBusy || undefined}
        disabled={!isLogin}
        onClick={() => chooser.current?.click()}
      >
        {address && address !== missing
          ? <img src={address} alt="" onError={() => setMissing(address)} />
          : <User size={32} strokeWidth={1.5} />}
        <span>{isBusy ? <Spinner size={20} /> : <Camera size={20} />}</span>
      </button>
      <input
        ref={chooser}
        type="file"
        name="avatar"
        accept={IMAGE_UPLOAD_ACCEPT}
        hidden
        onChange={(event) => void choose(event)}
      />
      <small>{t('profile.tapToChangeAvatar')}</small>
    </div>
  );
}
