import { ArrowLeft } from 'lucide-react';
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, IconButton } from '@/components/ui';
import { isComplete } from '../state/editor';
import { isUnsaved, useAdvancedKeyPage, useAdvancedKeyState, useEditor } from '../state/page';
import './drawerChrome.css';

/** The head of every editor: what it makes, and the ways out. */
export function AdvancedKeyConfigDrawerChrome() {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const mode = useEditor((editor) => editor.mode);
  const canSave = useEditor(isComplete);
  const isSaving = useAdvancedKeyState((state) => state.isSaving);
  const isChanged = useAdvancedKeyState(isUnsaved);
  const aboutId = useId();
  return (
    <header className="drawer-chrome" data-unsaved={isChanged || undefined}>
      <IconButton look="ghost" name={t('keyboardDriver.advancedKey.drawer.backAriaLabel')} onClick={page.close}>
        <ArrowLeft />
      </IconButton>
      <div>
        <h2 tabIndex={-1} data-editor-title>{t(`keyboardDriver.advancedKey.modes.${mode}.label`)}</h2>
        <p id={aboutId}>{t(`keyboardDriver.advancedKey.modes.${mode}.description`)}</p>
      </div>
      <Button aria-label={t('keyboardDriver.advancedKey.drawer.cancelAriaLabel')} onClick={page.close}>
        {t('keyboardDriver.advancedKey.drawer.cancel')}
      </Button>
      <Button
        look="primary"
        busy={isSaving}
        disabled={!canSave}
        aria-describedby={aboutId}
        onClick={() => void page.save()}
      >
        {t(`keyboardDriver.advancedKey.drawer.${isSaving ? 'saving' : 'confirm'}`)}
      </Button>
    </header>
  );
}
