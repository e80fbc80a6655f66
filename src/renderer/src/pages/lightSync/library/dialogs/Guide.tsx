/*
 * Explains how to have an AI write a preset, with one button that asks the main process for the
 * guide and one that copies the prompt. A short notice confirms the copy.
 */
import { Check } from 'lucide-react';
import { useEffect, useState } from 'react';
import { appToast } from '@/locales/appToast';
import { AI_PRESET_PROMPT } from '@/pages/lightSync/data/imperativePresets/prompt';
import { texts } from '../texts';
import { copyText } from './copyText';

const COPIED_FOR = 2000;
const t = texts.importDialog.guide;

const saveGuide = () =>
  void window.ipcBridge?.ipcRenderer.invoke('docs:open-canvas2d-guide')
    .catch((error) => {
      console.error('The guide was not saved:', error);
      appToast.error('toast.saveFailed');
    });

function CopyPrompt() {
  // Counts copies instead of holding a flag, so that another click restarts the time: clicks at 0
  // and 1500 ms keep the notice until about 3500 ms. With a flag the second click would change
  // nothing and the first timer would end it at 2000.
  const [copies, setCopies] = useState(0);
  useEffect(() => {
    if (!copies) return;
    const timer = setTimeout(() => setCopies(0), COPIED_FOR);
    return () => clearTimeout(timer);
  }, [copies]);
  const copy = async () => {
    await copyText(AI_PRESET_PROMPT);
    setCopies((count) => count + 1);
  };
  return (
    <button type="button" onClick={() => void copy()}>
      {copies
        ? (
          <>
            <Check size={12} />
            {t.copied}
          </>
        )
        : t.copy}
    </button>
  );
}

/** How an AI writes a preset: it needs the guide and a prompt. */
export const Guide = () => (
  <div className="preset-guide">
    <b>{t.title}</b>
    <p>
      {t.download}
      <button type="button" onClick={saveGuide}>{t.document}</button>
      {t.give}
      <CopyPrompt />
      {t.tell}
    </p>
  </div>
);
