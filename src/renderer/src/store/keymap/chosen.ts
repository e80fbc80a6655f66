import { create } from 'zustand';
import { type Choices, noteChoice } from '@/lib/choices';
import type { Bytes, Triplet } from '@shared/keyboard';
import type { Layer } from './layers';

type Place = `${Layer} ${number}`;
const placeOf = (layer: Layer, start: number): Place => `${layer} ${start}`;

type Chosen = Choices<Place, Triplet>;

/** The functions that the user gave to keys, until the keyboard holds them or has not taken them. */
export const useChosenFunctions = create<Chosen>(() => new Map());

/** Lets the screen show what a change will bring. */
export function showChosen(layer: Layer, start: number, triplet: Triplet, change: Promise<unknown>): void {
  noteChoice((next) => useChosenFunctions.setState(next, true), [placeOf(layer, start)], triplet, change);
}

export const isOnItsWay = (chosen: Chosen, layer: Layer, start: number) => chosen.has(placeOf(layer, start));

/** The table of a layer as the user wants it: with what is still on its way. */
export function wantedTable(chosen: Chosen, layer: Layer, table: Bytes): Bytes {
  const own = [...chosen].filter(([place]) => place.startsWith(`${layer} `));
  return own.reduce(
    (all, [place, { value }]) => all.toSpliced(Number(place.split(' ')[1]), value.length, ...value),
    table,
  );
}
