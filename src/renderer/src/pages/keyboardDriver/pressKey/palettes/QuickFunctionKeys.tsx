import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useTranslateQuickFn } from '@/hooks/keyLabels';
import { useKeyboardStore } from '@/store/device';
import { assignTriplet, layerTables } from '@/store/keymap';
import { formatToHex } from '@shared/protocol';
import { useKeyAction } from '../keyAction';
import { type QuickFunction, quickFunctionsIn } from './quickFunctions';
import { TextTile } from './TextTile';
import { TileRow } from './TileRow';

function QuickFunctionRemapButton({ triplet, number, isLongPress }: QuickFunction) {
  const { t } = useTranslation();
  const suffix = isLongPress ? t('keyboardDriver.pressKey.longPressSuffix') : '';
  const name = useTranslateQuickFn()(number) + suffix;
  const source = useKeyAction({
    id: `quick-fn-${triplet.map(formatToHex).join('-')}`,
    picture: <TextTile text={name} />,
    apply: (targetIndex) => assignTriplet(targetIndex, triplet, { text: 'toast.keyBound', values: { name } }),
  });
  return <TextTile text={name} {...source} />;
}

/** The functions that the connected keyboard has on its own Fn layer. */
export function QuickFunctionKeys() {
  const table = useKeyboardStore((state) => state[layerTables[state.currentLayer].factory]);
  const functions = useMemo(() => quickFunctionsIn(table), [table]);
  return (
    <TileRow>
      {functions.map((item) => <QuickFunctionRemapButton key={String(item.triplet)} {...item} />)}
    </TileRow>
  );
}
