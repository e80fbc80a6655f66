import { Choices, OptionTile } from '@/components/ui';
import { texts } from '../texts';

/** What an import takes: so far one can only choose code. */
export const ImportKind = ({ isCode, onCode }: { isCode: boolean; onCode?: () => void }) => (
  <Choices name={texts.importDialog.kind} value={isCode ? 'code' : null} onValueChange={() => onCode?.()}>
    <OptionTile value="code">{texts.importDialog.ai}</OptionTile>
  </Choices>
);
