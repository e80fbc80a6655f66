/*
 * Draws four buttons and hands their clicks to the handlers of the given `selection`, keeping no
 * state of its own. The same object says through two flags which buttons can be pressed, and
 * `page` chooses the branch of texts, so the two pages differ in wording alone.
 */
import { Contrast, Eraser, Grid3x3 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/ui';
import './keySelectionButtons.css';
import type { KeySelection } from './useKeySelection';

/** Three caps with one above them. */
const WasdGlyph = () => (
  <span className="wasd-glyph" aria-hidden>
    <i />
    <i />
    <i />
    <i />
  </span>
);

interface KeySelectionButtonsProps {
  selection: KeySelection;
  /** Whose texts they have. */
  page: 'keyTravel' | 'axis';
}

/** The quick ways to select keys, for the rail beside a board. */
export function KeySelectionButtons({ selection, page }: KeySelectionButtonsProps) {
  const { t } = useTranslation();
  const { selectionDisabled, hasSelection } = selection;
  // Inverting and clearing need at least one selected key, so with an empty selection they are
  // disabled while the WASD and select-all buttons still work. `selectionDisabled` turns off all
  // four.
  const nothingToChange = selectionDisabled || !hasSelection;
  return (
    <>
      <Button
        disabled={selectionDisabled}
        onClick={selection.selectWasd}
        title={t(`keyboardDriver.${page}.actions.wasdShortcutTitle`)}
      >
        <WasdGlyph />
        {t(`keyboardDriver.${page}.actions.wasdButton`)}
      </Button>
      <Button disabled={selectionDisabled} onClick={selection.selectAll}>
        <Grid3x3 />
        {t(`keyboardDriver.${page}.actions.selectAll`)}
      </Button>
      <Button disabled={nothingToChange} onClick={selection.invertSelection}>
        <Contrast />
        {t(`keyboardDriver.${page}.actions.invertSelection`)}
      </Button>
      <Button disabled={nothingToChange} onClick={selection.clearSelection}>
        <Eraser />
        {t(`keyboardDriver.${page}.actions.clearSelection`)}
      </Button>
    </>
  );
}
