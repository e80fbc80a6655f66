import { type ComponentType, lazy, Suspense, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BoardKeys, DevicePage } from '@/components/keyboard';
import { Tab, TabList, TabPanel, Tabs } from '@/components/ui';
import { pressKeyAllkeys, pressKeysTabsList, type PressKeyTab } from '@/data/paletteKeys';
import { translatePressKeyTab } from '@/hooks/keyLabels';
import { useRemapTarget } from '@/hooks/usePressKeyRemap';
import { applyBoardKeyMapping } from '@/store/keymap';
import { useApplyAction } from './keyAction';
import { PressKeyKeyboard } from './keyboard/PressKeyKeyboard';
import { OtherKeys } from './palettes/OtherKeys';
import { PaletteRow } from './palettes/PaletteRow';

function KeyboardKeys() {
  const { applyToSelected } = useApplyAction();
  return <BoardKeys onKeyClick={(code) => applyToSelected({ apply: (index) => applyBoardKeyMapping(index, code) })} />;
}

const Mousekeys = () => <PaletteRow items={pressKeyAllkeys.mouse} />;

const panels: Record<PressKeyTab, ComponentType> = {
  boardKeys: KeyboardKeys,
  mousekeys: Mousekeys,
  compareKeys: lazy(() => import('./combo')),
  hongKeys: lazy(() => import('./macro')),
  customKeys: lazy(() => import('./customKeys')),
  otherKeys: OtherKeys,
};

/** The keyboard, and under it everything that can be put on a key. */
export function PalettePage() {
  const { t } = useTranslation();
  const [tab, setTab] = useState<PressKeyTab>('boardKeys');
  const target = useRemapTarget();
  const label = t('keyboardDriver.pressKey.paramsAriaLabel');
  const Panel = panels[tab];

  const choose = (next: PressKeyTab) => {
    target.getState().clearTarget();
    setTab(next);
  };
  const head = (
    <TabList name={label}>
      {pressKeysTabsList.map(({ value, label: fallback }) => (
        <Tab key={value} value={value}>{translatePressKeyTab(value, fallback, t)}</Tab>
      ))}
    </TabList>
  );
  return (
    <Tabs value={tab} onValueChange={choose} className="h-full">
      <DevicePage label={label} stage={<PressKeyKeyboard />} head={head}>
        <TabPanel value={tab} className={tab === 'boardKeys' ? 'h-full py-3' : 'py-4'}>
          <Suspense><Panel /></Suspense>
        </TabPanel>
      </DevicePage>
    </Tabs>
  );
}
