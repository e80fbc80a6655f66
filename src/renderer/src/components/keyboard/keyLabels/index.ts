import { useCallback, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { LayoutKey } from '@/data/deviceConfig';
import { type Layer, useFunctionalAreaStore, useKeyboardStore } from '@/store/device';
import { translateLayerLabel } from '@/store/keymap/layers';
import { isMacLayoutInUse } from '@shared/keyboard';
import { translatePressKeyLabel, translateQuickFn } from './actionTexts';
import { useLegends } from '../useResolvedKeyboardLayout';
import { useTypedTable } from '../useTypedTable';
import { type LabelledTable, renderKeyButtonContent, resolveKeyLabel } from './keyLabel';

export { translatePressKeyTab, translateQuickFn } from './actionTexts';

/** Names an action by its code. */
export function useTranslatePressKeyLabel() {
  const { t } = useTranslation();
  return useCallback((code: string, fallback: string) => translatePressKeyLabel(code, fallback, t), [t]);
}

/** Names one of the keyboard's own functions by its number. */
export function useTranslateQuickFn() {
  const { t } = useTranslation();
  return useCallback((number: number) => translateQuickFn(number, t), [t]);
}

export function useTranslateLayerLabel() {
  const { t } = useTranslation();
  return useCallback((layer: Layer) => translateLayerLabel(layer, t), [t]);
}

/**
 * What the caps of a board show: their part of the look, by what each key does in this table. The function is a new
 * one when that may have changed.
 */
export function useKeyButtonText({ table: held, factoryFnTable }: LabelledTable) {
  const { t } = useTranslation();
  const table = useTypedTable(held);
  const legends = useLegends();
  const settings = useFunctionalAreaStore((state) => state.currentFunctionalAreaData);
  const isMac = useKeyboardStore((state) => isMacLayoutInUse(settings, state));
  return useMemo(() => {
    const context = { t, legends, isMac };
    const suffix = t('keyboardDriver.pressKey.longPressSuffix');
    const contentOf = (item: LayoutKey) =>
      renderKeyButtonContent(resolveKeyLabel(item, { table, factoryFnTable }, context), item, suffix);
    const known = new Map<LayoutKey, ReturnType<typeof contentOf>>();
    return (item: LayoutKey) => {
      const content = known.get(item) ?? contentOf(item);
      known.set(item, content);
      return content;
    };
  }, [t, legends, isMac, table, factoryFnTable]);
}
