/*
 * Asks before something is deleted, either one named item or a batch. With an item the words
 * depend on whether it is a preset; without one the number of ids is told.
 */
import { isPreset } from '@/components/materials';
import { ConfirmDialog } from '@/components/ui';
import type { LibraryDialog } from '../model/library';
import { texts } from '../texts';

const t = texts.deleteDialog;

interface DeleteDialogProps {
  asked: Extract<LibraryDialog, { kind: 'delete' }>;
  onClose: () => void;
  /** The dialog stays until this ends. */
  onDelete: () => Promise<void>;
}

export function DeleteDialog({ asked: { ids, item }, onClose, onDelete }: DeleteDialogProps) {
  const name = item?.name || texts.card.unnamed;
  // A batch has no item, so this is false and the general title is used.
  const isOfPreset = item !== undefined && isPreset(item);
  const question = isOfPreset ? t.preset(name) : t.material(name);
  return (
    <ConfirmDialog
      open
      onOpenChange={onClose}
      title={isOfPreset ? t.presetTitle : t.title}
      about={item ? question : t.batch(ids.length)}
      cancel={texts.cancel}
      act={t.act}
      danger
      onAct={onDelete}
    />
  );
}
