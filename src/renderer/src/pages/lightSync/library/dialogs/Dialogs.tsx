/*
 * Picks the dialog that the library's state asks for and connects it to what follows: closing,
 * fetching anew, messages or the way to the preview. At most one dialog is open, as the state
 * holds a single value; setting another one replaces it. In this way the two import dialogs hand
 * over to each other.
 */
import { useStore } from 'zustand';
import { appToast } from '@/locales/appToast';
import { FeedbackDialog } from '../feedback/FeedbackDialog';
import { useFeedbackTypes } from '../feedback/useFeedbackTypes';
import type { LibraryActs } from '../model/acts';
import { deleteItems } from '../model/deleting';
import { refetch } from '../model/fetching';
import { closeDialog, type Library } from '../model/library';
import { DeleteDialog } from './DeleteDialog';
import { ImportDialog } from './ImportDialog';
import { JsonImportDialog } from './JsonImportDialog';
import { RenameDialog } from './RenameDialog';

/** Whatever stands open over the library. */
export function Dialogs({ library, acts }: { library: Library; acts: LibraryActs }) {
  const dialog = useStore(library, (state) => state.dialog);
  // Hooks have to run in the same order on every render, so this one stands before the early
  // return although only the feedback dialog uses its result.
  const types = useFeedbackTypes();
  if (!dialog) return null;
  const onClose = () => closeDialog(library, dialog);
  switch (dialog.kind) {
    case 'import':
      return (
        <ImportDialog
          onClose={onClose}
          onMaterial={(json) => library.setState({ dialog: { kind: 'importJson', json } })}
          onSaved={(presetId, name) => {
            appToast.success('toast.commandPresetImported', { name });
            acts.navigateToPreview({ presetId, source: 'preset', scope: 'user' });
          }}
        />
      );
    // Reached when the text pasted into the code dialog turns out to be an exported drawing; that
    // text goes along, so it need not be pasted again.
    case 'importJson':
      return (
        <JsonImportDialog
          given={dialog.json}
          onClose={onClose}
          onCodeWanted={() => library.setState({ dialog: { kind: 'import' } })}
          onImported={(materialId) => {
            // The tab is changed before leaving, so the library is set to the user's own things
            // when the preview opens.
            library.setState({ sourceTab: 'my' });
            acts.navigateToPreview({ materialId, source: 'material', scope: 'user' });
          }}
        />
      );
    case 'edit':
      return (
        <ImportDialog
          edited={dialog}
          onClose={onClose}
          onSaved={(_id, name) => {
            void refetch(library);
            appToast.success('toast.presetSaved', { name });
          }}
        />
      );
    // The list is fetched again after a failed attempt too, because RenameDialog reports both
    // outcomes.
    case 'rename':
      return <RenameDialog {...dialog} onClose={onClose} onChanged={() => void refetch(library)} />;
    case 'delete':
      return <DeleteDialog asked={dialog} onClose={onClose} onDelete={() => deleteItems(library, dialog.ids)} />;
    case 'feedback':
      return <FeedbackDialog types={types} onClose={onClose} />;
  }
}
