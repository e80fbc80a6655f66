/*
 * Heads the editor with the mode's name and description, a note on what is missing, and the
 * buttons to leave or save. It holds no draft itself: it reads the state from the advanced key
 * page and calls close and save on it. The back arrow and the cancel button both call page.close.
 */
import { ArrowLeft } from 'lucide-react';
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, IconButton } from '@/components/ui';
import { isUnsaved, useAdvancedKeyPage, useAdvancedKeyState, useEditor } from '../state/page';
import { useMissingText } from './useMissingText';
import './drawerChrome.css';

/** The head of every editor: what it makes, and the ways out. */
export function AdvancedKeyConfigDrawerChrome() {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const mode = useEditor((editor) => editor.mode);
  // Empty when nothing is missing; any other text appears in the status line and disables the
  // confirm button.
  const missing = useMissingText();
  const isSaving = useAdvancedKeyState((state) => state.isSaving);
  // When false, data-unsaved is left out altogether, so a selector need only test for its
  // presence.
  const isChanged = useAdvancedKeyState(isUnsaved);
  // Both ids go into the confirm button's aria-describedby, which ties the missing part to the
  // button it disables.
  const aboutId = useId();
  const missingId = useId();
  return (
    <header className="drawer-chrome" data-unsaved={isChanged || undefined}>
      <IconButton look="ghost" name={t('keyboardDriver.advancedKey.drawer.backAriaLabel')} onClick={page.close}>
        <ArrowLeft />
      </IconButton>
      <div>
        <h2 tabIndex={-1} data-editor-title>{t(`keyboardDriver.advancedKey.modes.${mode}.label`)}</h2>
        <p id={aboutId}>{t(`keyboardDriver.advancedKey.modes.${mode}.description`)}</p>
      </div>
      <p id={missingId} className="missing" role="status">{missing}</p>
      <Button aria-label={t('keyboardDriver.advancedKey.drawer.cancelAriaLabel')} onClick={page.close}>
        {t('keyboardDriver.advancedKey.drawer.cancel')}
      </Button>
      <Button
        look="primary"
        busy={isSaving}
        disabled={missing !== ''}
        aria-describedby={`${aboutId} ${missingId}`}
        onClick={() => void page.save()}
      >
        {t(`keyboardDriver.advancedKey.drawer.${isSaving ? 'saving' : 'confirm'}`)}
      </Button>
    </header>
  );
}
