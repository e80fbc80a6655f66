import { useState } from 'react';
import { useNavigate } from 'react-router';
import { saving } from '@/apis/service';
import { Button, ConfirmDialog, Dialog } from '@/components/ui';
import { Later } from '@/lib/later';
import { appToast } from '@/locales/appToast';
import { useUserImperativePresetsStore } from '@/store/presets';
import { askToSignIn, useUserStore } from '@/store/user';
import { ImportPresetBackgroundField } from '../images/ImportPresetBackgroundField';
import { useBackground } from '../images/useBackground';
import { isTold, reasonOf } from '../model/acts';
import { isMaterialJson } from '../model/readMaterialJson';
import { texts } from '../texts';
import { CodeField } from './CodeField';
import { examplePreset } from './examplePreset';
import { Guide } from './Guide';
import { ImportKind } from './ImportKind';
import './importDialog.css';

/** Presses that follow one another within this time are one, in ms. */
const CONFIRM_AFTER = 300;

interface ImportDialogProps {
  /** The preset that is edited; without one a new one is imported. */
  edited?: { presetId: string; code: string; backGround: string };
  onClose: () => void;
  /** The text is an exported drawing, which has a dialog of its own. */
  onMaterial?: (json: string) => void;
  /** Comes after the dialog has closed. */
  onSaved: (presetId: string, name: string) => void;
}

/** Whether the service takes the code; otherwise the user has been told why not. */
async function isAccepted(code: string): Promise<boolean> {
  try {
    const { validateUserPreset, importPresetFromCode } = useUserImperativePresetsStore.getState();
    if (await validateUserPreset(code)) return true;
    // For nobody it is only read, which tells what is wrong with it.
    const { error } = await importPresetFromCode(code, '');
    appToast.error('toast.materialInvalid', undefined, { description: error });
  } catch (error) {
    if (!isTold(error)) appToast.error('toast.requestFailed', undefined, { description: reasonOf(error) });
  }
  return false;
}

/** Gives the preset as the service keeps it. Without an id, as after signing out meanwhile, it keeps nothing. */
async function save(code: string, edited: ImportDialogProps['edited'], isCleared: boolean, known?: string) {
  const { editUserPreset, importPresetFromCode } = useUserImperativePresetsStore.getState();
  const userId = useUserStore.getState().userInfo.id;
  const { preset, error, isOvertaken }: Awaited<ReturnType<typeof editUserPreset>> = edited
    ? await editUserPreset(code, edited.presetId, isCleared ? '' : undefined, known)
    : await importPresetFromCode(code, userId);
  if (isOvertaken) return 'overtaken';
  if (preset?.id && userId) return preset;
  // The end of a session was told already.
  if (useUserStore.getState().isLogin)
    appToast.error(edited ? 'toast.saveFailed' : 'toast.importFailed', undefined, { description: error });
  return null;
}

/** Takes the code of a preset, as an AI writes it, or changes it later. */
export function ImportDialog({ edited, onClose, onMaterial, onSaved }: ImportDialogProps) {
  const navigate = useNavigate();
  const [code, setCode] = useState(edited?.code ?? '');
  const [isSaving, setSaving] = useState(false);
  const [isAsking, setAsking] = useState(false);
  const [presses] = useState(() => new Later(CONFIRM_AFTER));
  const background = useBackground(edited?.backGround ?? '');
  const t = edited ? texts.editDialog : texts.importDialog;
  const isChanged = code !== (edited?.code ?? '') || background.isChanged;

  const changeCode = (text: string) => (onMaterial && isMaterialJson(text) ? onMaterial(text) : setCode(text));
  const handleImportImperativeConfirm = async (known?: string) => {
    if (!useUserStore.getState().isLogin) return askToSignIn(navigate);
    if (!code.trim()) return appToast.error('toast.enterPresetCode');
    setSaving(true);
    // An AI likes to end the object like a statement.
    const object = code.replace(/;\s*$/, '');
    const preset = await isAccepted(object)
      ? await save(object, edited, background.isCleared, known)
      : null;
    if (preset === 'overtaken') setAsking(true);
    else if (preset) {
      await background.handleSetMaterialBackground(preset.id);
      onClose();
      onSaved(preset.id, preset.name);
    }
    setSaving(false);
  };
  const close = () => {
    presses.cancel();
    onClose();
  };
  const actions = (
    <>
      <Button disabled={isSaving} onClick={close}>{texts.cancel}</Button>
      <Button
        look="primary"
        busy={isSaving}
        disabled={!code.trim()}
        onClick={() => void saving(() => presses.run(() => handleImportImperativeConfirm(edited?.code)))}
      >
        {t.act}
      </Button>
    </>
  );
  return (
    <Dialog
      open
      held={isSaving}
      keeps={isChanged}
      onOpenChange={close}
      title={t.title}
      about={t.about}
      close={texts.close}
      className="import-dialog"
      actions={actions}
    >
      <ImportKind isCode />
      <Guide />
      <CodeField label={texts.importDialog.code} placeholder={examplePreset} value={code} onValueChange={changeCode} />
      <ImportPresetBackgroundField {...background} />
      <ConfirmDialog
        danger
        open={isAsking}
        onOpenChange={setAsking}
        {...texts.overtakenDialog}
        cancel={texts.cancel}
        act={t.act}
        onAct={() => saving(handleImportImperativeConfirm)}
      />
    </Dialog>
  );
}
