/*
 * Turns what missingIn reports about the open editor into one translated sentence.
 */
import { useTranslation } from 'react-i18next';
import { useLegends } from '@/components/keyboard';
import { ownText } from '@/locales/ownTexts';
import { type Editor, isPair, type Missing, missingIn } from '../state/editor';
import { useEditor } from '../state/page';
import { timedModes } from './timedModes';

/**
 * For mt, action 1 gives the click tooltip; modes outside the table share one text.
 */
const actionText = ({ mode }: Editor, at: number) =>
  mode === 'tgl' || mode === 'mt' || mode === 'end'
    ? timedModes[mode].slots[at].tip
    : 'keyboardDriver.advancedKey.dks.actionTooltip';

/** What the user has still to choose before the open editor can be saved; empty when nothing is missing. */
export function useMissingText(): string {
  const { t } = useTranslation();
  const { keyLegend } = useLegends();
  const editor = useEditor((all) => all);
  const missing: Missing | undefined = missingIn(editor);
  if (!missing) return '';
  // Comes before the other prompts: with the target already filled, the user must first choose the
  // empty slot.
  if (editor.keys[editor.target] && isPair(editor)) return ownText('chooseEmptySlot');
  if (missing === 'physical') return t('keyboardDriver.advancedKey.physicalKey.pickFromMatrix');
  // The string 'physical' has to be ruled out by now, because "in" throws on a string.
  if ('action' in missing) return t(actionText(editor, missing.action));
  return t('keyboardDriver.advancedKey.dks.momentHint', { key: keyLegend(editor.keys[missing.moment]) });
}
