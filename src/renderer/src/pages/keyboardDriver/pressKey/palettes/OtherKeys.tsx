/*
 * Builds an accordion of key palettes from a list of sections. The fixed sections are created once
 * when the module loads, and OtherKeys appends the quick functions while the current layer is an
 * Fn layer. Apart from those, each section ends in a PaletteRow; RegionalKeys first assembles its
 * own pictures for it. Which section is open is state of OtherKeys alone, so it starts anew with
 * each mount.
 */
import { Ellipsis, FileMusic, Laptop, type LucideIcon, Settings, Zap } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLegends } from '@/components/keyboard';
import { Accordion, AccordionItem } from '@/components/ui';
import { type PaletteItem, pressKeyAllkeys } from '@/data/paletteKeys';
import type { TextKey } from '@/locales';
import { useKeyboardStore } from '@/store/device';
import { isFnLayer } from '@/store/keymap';
import { PaletteRow } from './PaletteRow';
import { QuickFunctionKeys } from './QuickFunctionKeys';

/** Keys of Japanese, Korean and ISO keyboards. */
const regionalKeys: readonly PaletteItem[] = [
  { key: 105, code: 'K45', Pointer: ['非美式键盘按键，单击为\\，按住SHIFT单击为|'] },
  { key: 106, code: 'K56', Pointer: ['JIS标准键盘按键，单击为\\，按住SHIFT单击为_'] },
  { key: 107, code: 'K14', Pointer: ['JIS标准键盘按键，单击为￥，按住SHIFT单击为|'] },
  { key: 109, code: 'K131', Pointer: ['回到假名输入状态'] },
  { key: 110, code: 'K132', Pointer: ['转换输入的假名'] },
  { key: 111, code: 'K133', Pointer: ['日语英语切换'] },
  { key: 112, code: 'K150', Pointer: ['切换到汉字输入状态或显示假名的汉字候选项'] },
  { key: 113, code: 'K151', Pointer: ['韩语英语切换'] },
];

/**
 * A component rather than a plain element in `sections`, because its legend and translations come
 * from hooks, which can run only while rendering.
 */
function RegionalKeys() {
  const { t } = useTranslation();
  const { mainLegend } = useLegends();
  // Keyed by the same codes as `regionalKeys`. A code added there but not here would get the tile
  // with icon and caption instead of a picture and a tooltip.
  const pictures = {
    K45: <b className="text-2xs">{mainLegend('K45')}</b>,
    K56: <b className="text-2xs">Ro</b>,
    K14: <b className="text-2xs">¥</b>,
    K131: <b className="text-2xs">{t('keyboardDriver.pressKey.otherCategories.specialKeyIcons.muhenkan')}</b>,
    K132: <b className="text-2xs">{t('keyboardDriver.pressKey.otherCategories.specialKeyIcons.henkan')}</b>,
    K133: <b className="text-2xs">かな</b>,
    K150: <b className="text-2xs">{t('keyboardDriver.pressKey.otherCategories.specialKeyIcons.kanji')}</b>,
    K151: <b className="text-2xs">한영</b>,
  };
  return <PaletteRow items={regionalKeys} pictures={pictures} />;
}

interface Section {
  title: TextKey;
  icon: LucideIcon;
  content: ReactNode;
}

/**
 * Titles are translation keys, not texts: the list outlives a change of language, and OtherKeys
 * translates at each rendering. A title also serves as React key and accordion value, so no two
 * sections may share one.
 */
const sections: readonly Section[] = [
  {
    title: 'keyboardDriver.pressKey.otherCategories.multimedia',
    icon: FileMusic,
    content: <PaletteRow items={pressKeyAllkeys.media} />,
  },
  {
    title: 'keyboardDriver.pressKey.otherCategories.system',
    icon: Settings,
    content: <PaletteRow items={pressKeyAllkeys.system} />,
  },
  {
    title: 'keyboardDriver.pressKey.otherCategories.office',
    icon: Laptop,
    content: <PaletteRow items={pressKeyAllkeys.office} />,
  },
  { title: 'keyboardDriver.pressKey.otherCategories.other', icon: Ellipsis, content: <RegionalKeys /> },
];

/**
 * Kept out of `sections` because it is offered on Fn layers only; its content depends on the
 * factory table of the current layer.
 */
const quickFunctions: Section = {
  title: 'keyboardDriver.pressKey.quickFunction.accordionLabel',
  icon: Zap,
  content: <QuickFunctionKeys />,
};

/** Everything that is neither on a keyboard nor on a mouse. One section is open at a time. */
export function OtherKeys() {
  const { t } = useTranslation();
  const hasQuickFunctions = useKeyboardStore((state) => isFnLayer(state.currentLayer));
  // Starts with the multimedia section. Of the titles that the accordion reports, only the last is
  // kept: ['a', 'b'] becomes ['b'], while an empty list stays empty, so the open section can also
  // be closed.
  const [open, setOpen] = useState<string[]>([sections[0].title]);
  return (
    <Accordion open={open} onOpenChange={(next) => setOpen(next.slice(-1))}>
      {[...sections, ...(hasQuickFunctions ? [quickFunctions] : [])].map(({ title, icon: Icon, content }) => (
        <AccordionItem
          key={title}
          value={title}
          title={
            <>
              <Icon />
              {t(title)}
            </>
          }
        >
          {content}
        </AccordionItem>
      ))}
    </Accordion>
  );
}
