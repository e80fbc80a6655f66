import { lazy, type ReactNode, Suspense, useDeferredValue, useState } from 'react';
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
const CompareKeys = lazy(() => import('./combo'));
const HongKeys = lazy(() => import('./macro'));
const CustomKeys = lazy(() => import('./customKeys'));

/** Elements that stay the same, so that choosing a tab draws neither the keyboard nor the panel before again. */
const keyboard = <PressKeyKeyboard />;
const panels: Record<PressKeyTab, ReactNode> = {
  boardKeys: <KeyboardKeys />,
  mousekeys: <Mousekeys />,
  compareKeys: <CompareKeys />,
  hongKeys: <HongKeys />,
  customKeys: <CustomKeys />,
  otherKeys: <OtherKeys />,
};

/** The keyboard, and under it everything that can be put on a key. */
export function PalettePage() {
  const { t } = useTranslation();
  const [tab, setTab] = useState<PressKeyTab>('boardKeys');
  const shown = useDeferredValue(tab);
  const target = useRemapTarget();
  const label = t('keyboardDriver.pressKey.paramsAriaLabel');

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
      <DevicePage label={label} stage={keyboard} head={head}>
        <Suspense>
          <TabPanel key={shown} value={tab} className={shown === 'boardKeys' ? 'h-full py-3' : 'py-4'}>
            {panels[shown]}
          </TabPanel>
        </Suspense>
      </DevicePage>
    </Tabs>
  );
}
