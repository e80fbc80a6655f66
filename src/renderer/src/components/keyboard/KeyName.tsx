import { drawnLegends } from './drawnLegends';
import { useLegends } from './useResolvedKeyboardLayout';

/** The main legend of a key as its cap shows it, for a line of text. */
export function KeyName({ code }: { code: string }) {
  const { keyLegend, mainLegend } = useLegends();
  const legend = mainLegend(code);
  const Drawn = drawnLegends[legend];
  return Drawn ? <Drawn size={14} role="img" aria-label={keyLegend(code)} /> : legend;
}
