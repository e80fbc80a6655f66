/*
 * Asks for a new name of a profile and stores it. The text lives in the dialog until the button or
 * Enter calls `save`, which checks it, passes it to renameProfile and then closes.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, Dialog, TextField } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import type { DeviceProfileRecord } from '@/store/profiles';
import { renameProfile } from './profileActs';

const NAME_MAX_LENGTH = 32;
const texts = 'keyboardDriver.setting.profile.renameDialog';

interface RenameDialogProps {
  profile: Pick<DeviceProfileRecord, 'id' | 'name'>;
  open: boolean;
  onClose: () => void;
}

export function RenameDialog({ profile, open, onClose }: RenameDialogProps) {
  const { t } = useTranslation();
  // Taken from the profile only at mount; a later change of `profile.name` does not reach the
  // field.
  const [name, setName] = useState(profile.name);
  const save = async () => {
    // A name of spaces alone gives a warning and leaves the dialog open. Otherwise the outer
    // spaces go: " Game " is stored as "Game".
    if (!name.trim()) return appToast.warning('toast.profileNameRequired');
    await renameProfile(profile.id, name.trim());
    onClose();
  };
  // Enter saves only outside of text composition, where the same key confirms a candidate of the
  // input method. `keeps` is true once the text differs from the stored name.
  return (
    <Dialog
      open={open}
      onOpenChange={onClose}
      keeps={name !== profile.name}
      title={t(`${texts}.title`)}
      actions={
        <>
          <Button onClick={onClose}>{t(`${texts}.cancel`)}</Button>
          <Button look="primary" onClick={() => void save()}>{t(`${texts}.save`)}</Button>
        </>
      }
    >
      <TextField
        className="w-full"
        name={t(`${texts}.placeholder`)}
        placeholder={t(`${texts}.placeholder`)}
        maxLength={NAME_MAX_LENGTH}
        value={name}
        onValueChange={setName}
        onKeyDown={({ key, nativeEvent }) => key === 'Enter' && !nativeEvent.isComposing && void save()}
      />
    </Dialog>
  );
}
