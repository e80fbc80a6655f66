import { type Bytes, KeyType, type Triplet, tripletAt, tripletStarts } from '@shared/keyboard';
import { highLowToDecimal } from '@shared/protocol';

const LONG_PRESS_TYPE = 0x62;

/** One of the keyboard's own functions, as it stands in a factory table. */
interface QuickFunction {
  triplet: Triplet;
  number: number;
  isLongPress: boolean;
}

/** The functions that the keyboard itself offers on this layer, each once, in the order of its keys. */
export function quickFunctionsIn(factoryTable: Bytes): QuickFunction[] {
  const triplets = tripletStarts(factoryTable)
    .map((start) => tripletAt(factoryTable, start))
    .filter(([type]) => type === KeyType.FUNCTION || type === LONG_PRESS_TYPE);
  return [...new Map(triplets.map((triplet) => [String(triplet), triplet])).values()].map((triplet) => {
    const [type, low, high] = triplet;
    return { triplet, number: highLowToDecimal(high, low), isLongPress: type === LONG_PRESS_TYPE };
  });
}
