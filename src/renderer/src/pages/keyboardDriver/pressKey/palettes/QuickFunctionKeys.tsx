/*
 * Offers the functions found in the factory table of the current layer as text tiles.
 * QuickFunctionKeys picks the table, quickFunctionsIn extracts distinct triplets from it, and each
 * button passes its triplet to assignTriplet when useKeyAction calls `apply` with a target.
 */
import { type ComponentProps, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useTranslateQuickFn } from '@/components/keyboard/keyLabels';
import { useKeyboardStore } from '@/store/device';
import { assignTriplet, layerTables } from '@/store/keymap';
import type { Triplet } from '@shared/keyboard';
import { formatToHex } from '@shared/protocol';
import { useKeyAction } from '../keyAction';
import { quickFunctionsIn } from './quickFunctions';
import { TileRow } from './TileRow';
import '../pressKey.css';

/** A tile without a picture: its name on up to three lines. */
const TextTile = ({ text, ...props }: ComponentProps<'button'> & { text: string }) => (
  <button type="button" className="ui-icon-tile text-tile" {...props}>
    <span>{text}</span>
  </button>
);

interface QuickFunctionProps {
  triplet: Triplet;
  name: string;
}

function QuickFunctionRemapButton({ triplet, name }: QuickFunctionProps) {
  // All three bytes go into the id, since triplets may differ in a single byte or only in their
  // order.
  const source = useKeyAction({
    id: `quick-fn-${triplet.map(formatToHex).join('-')}`,
    picture: <TextTile text={name} />,
    apply: (targetIndex) => assignTriplet(targetIndex, triplet, { text: 'toast.keyBound', values: { name } }),
  });
  return <TextTile text={name} {...source} />;
}

/** The functions that the connected keyboard has on its own Fn layer. */
export function QuickFunctionKeys() {
  const { t } = useTranslation();
  const nameOf = useTranslateQuickFn();
  // The layer selects which field of the store is read, so both a change of layer and a new table
  // redraw the tiles.
  const table = useKeyboardStore((state) => state[layerTables[state.currentLayer].factory]);
  // Compared by reference: a table changed in place would keep the old list.
  const functions = useMemo(() => quickFunctionsIn(table), [table]);
  // Tells a long press apart from a normal function with the same number, which would otherwise
  // have the same name.
  const suffix = t('keyboardDriver.pressKey.longPressSuffix');
  return (
    <TileRow>
      {functions.map(({ triplet, number, isLongPress }) => (
        <QuickFunctionRemapButton
          key={String(triplet)}
          triplet={triplet}
          name={nameOf(number) + (isLongPress ? suffix : '')}
        />
      ))}
    </TileRow>
  );
}
