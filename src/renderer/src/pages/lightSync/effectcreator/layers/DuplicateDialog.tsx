/*
 * Asks whether the copy of a layer takes its keyframes along, and reports the answer as a boolean.
 */
import { Button, Dialog } from '@/components/ui';
import { texts } from '../texts';

interface DuplicateDialogProps {
  open: boolean;
  onDuplicate: (copyKeyframes: boolean) => void;
  onClose: () => void;
}

export function DuplicateDialog({ open, onDuplicate, onClose }: DuplicateDialogProps) {
  const { duplicateTitle, duplicateAbout, duplicateChoices, layerOnly, withKeyframes } = texts.layers;
  // Makes the click handler for one answer: choose(false) copies the layer alone, choose(true) its
  // keyframes as well. Dismissing the dialog calls onClose only, so nothing is copied.
  const choose = (copyKeyframes: boolean) => () => {
    onDuplicate(copyKeyframes);
    onClose();
  };
  const actions = (
    <>
      <Button onClick={choose(false)}>{layerOnly}</Button>
      <Button look="primary" onClick={choose(true)}>{withKeyframes}</Button>
    </>
  );
  return (
    <Dialog open={open} onOpenChange={onClose} title={duplicateTitle} about={duplicateAbout} actions={actions}>
      {duplicateChoices.map((choice) => <p key={choice} className="ui-help">{choice}</p>)}
    </Dialog>
  );
}
