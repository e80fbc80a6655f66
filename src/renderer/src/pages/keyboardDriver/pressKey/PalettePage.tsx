import { lazy, type ReactNode, Suspense, useDeferredValue, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BoardKeys, DevicePage } from '@/components/keyboard';
import { translatePressKeyTab } from '@/components/keyboard/keyLabels';
import { Tab, TabList, TabPanel, Tabs } from '@/components/ui';
import { pressKeyAllkeys, pressKeysTabsList, type PressKeyTab } from '@/data/paletteKeys';
import { applyBoardKeyMapping } from '@/store/keymap';
import { useApplyAction } from './keyAction';
import { PressKeyKeyboard } from './keyboard/PressKeyKeyboard';
import { OtherKeys } from './palettes/OtherKeys';
import { PaletteRow } from './palettes/PaletteRow';

function KeyboardKeys() {
  const { press } = useApplyAction();
  return (
    <BoardKeys
      onKeyClick={(code, clicks) => press({ apply: (index) => applyBoardKeyMapping(index, code) }, clicks)}
    />
  );
}

const Mousekeys = () => <PaletteRow items={pressKeyAllkeys.mouse} />;
const CompareKeys = lazy(() => import('./combo'));
const HongKeys = lazy(() => import('./macro'));
const CustomKeys = lazy(() => import('./customKeys'));

/** An element that stays the same: choosing a tab does not draw it again. */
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
  /** The old panel goes at once; the new one is built in pieces, so that nothing else has to wait for it. */
  const shown = useDeferredValue(tab);
  const label = t('keyboardDriver.pressKey.paramsAriaLabel');

  const head = (
    <TabList name={label}>
      {pressKeysTabsList.map(({ value, label: fallback }) => {
        const name = translatePressKeyTab(value, fallback, t);
        return <Tab key={value} value={value} title={name}>{name}</Tab>;
      })}
    </TabList>
  );
  return (
    <Tabs value={tab} onValueChange={setTab} className="h-full">
      <DevicePage label={label} stage={keyboard} head={head}>
        <Suspense>
          <TabPanel key={shown} value={tab} className={shown === 'boardKeys' ? 'h-full py-3' : 'py-4'}>
            {tab === shown && panels[tab]}
          </TabPanel>
        </Suspense>
      </DevicePage>
    </Tabs>
  );
}
