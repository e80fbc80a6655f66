/*
 * Supplies ConfirmDialog with the texts for deleting an advanced key. Only the mode is used here;
 * the rest of the question passes through, and the props set after the spread win over any of the
 * same name.
 */
import { useTranslation } from 'react-i18next';
import { ConfirmDialog } from '@/components/ui';
import type { Question } from '@/hooks/useQuestion';
import type { AdvancedMode } from '@shared/keyboard';

interface DeleteDialogProps extends Question {
  mode?: AdvancedMode;
}

/** Asks before one advanced key ends, or a pair of them. */
export function DeleteDialog({ mode, ...question }: DeleteDialogProps) {
  const { t } = useTranslation();
  // Only socd and rs get the wording for several keys; any other mode, or none, gets the single
  // one.
  const description = mode === 'socd' || mode === 'rs' ? 'descriptionMultiple' : 'descriptionSingle';
  return (
    <ConfirmDialog
      {...question}
      danger
      title={t('keyboardDriver.advancedKey.deleteDialog.title')}
      about={t(`keyboardDriver.advancedKey.deleteDialog.${description}`)}
      cancel={t('keyboardDriver.advancedKey.deleteDialog.cancel')}
      act={t('keyboardDriver.advancedKey.deleteDialog.confirm')}
      working={t('keyboardDriver.advancedKey.deleteDialog.deleting')}
    />
  );
}
