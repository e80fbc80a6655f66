import { useTranslation } from 'react-i18next';
import { KeyDropZone } from '@/components/keyboard';
import { useGetKeys } from '@/components/keyboard/useResolvedKeyboardLayout';
import { useOwnCode } from '@/components/keyboard/useTypedTable';
import { isPair, withPhysical } from '../state/editor';
import { useAdvancedKeyPage, useEditor } from '../state/page';
import { InfoTip } from './InfoTip';

/** The name of the key of the board that gets the function; empty for none. */
function usePhysicalCode(): string {
  const physical = useEditor((editor) => editor.physical);
  const { keys } = useGetKeys();
  const ownCode = useOwnCode();
  if (physical === undefined) return '';
  return ownCode(physical) ?? keys.find(({ index }) => index === physical)?.code ?? '';
}

/** How a physical key is chosen, or why it can't be. The keys of a stored pair can. */
export function PhysicalKeyTip() {
  const { t } = useTranslation();
  const isFixed = useEditor((editor) => editor.opened !== undefined && !isPair(editor));
  return (
    <InfoTip
      name={t('keyboardDriver.advancedKey.physicalKey.ariaHowToPick')}
      tip={t(`keyboardDriver.advancedKey.physicalKey.${isFixed ? 'editDisabled' : 'pickFromMatrix'}`)}
    />
  );
}

export const PhysicalKeyTitle = () => (
  <h2>
    <PhysicalKeyTip />
    {useTranslation().t('keyboardDriver.advancedKey.physicalKey.sectionLabel')}
  </h2>
);

/** Filled by a click on the keyboard above. A stored key stays where it is. */
export function PhysicalKeyZone({ name }: { name?: string }) {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const code = usePhysicalCode();
  const isStored = useEditor((editor) => editor.opened !== undefined);
  return (
    <KeyDropZone
      keyCode={code}
      dropZoneLabel={name}
      next={!isStored && !code}
      disabled={isStored}
      disabledTitle={t('keyboardDriver.advancedKey.physicalKey.editDisabled')}
      onClear={() => page.change((editor) => withPhysical(editor))}
    />
  );
}
