import { useMemo, useRef } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { useStore } from 'zustand';
import {
  Board,
  type PlacedKey,
  type BoardSpot,
  capLegend,
  type CapLight,
  type CapLook,
  getKeyLabel,
  type Rgb,
  usePaintSelection,
} from '@/components/keyboard';
import { useBoardLight, useLedPositions, useLightColour } from '@/components/keyboard/useBoardLight';
import { useMusicLight } from '@/components/music';
import { usesMouse } from '@/components/shell';
import type { LayoutRow } from '@/data/deviceConfig';
import { finishTyping } from '@/lib/finishTyping';
import { useKeyboardSetting } from '@/store/device';
import { hexToRGB, LightEffect } from '@shared/keyboard';
import { useLightPage } from '../lightPage';
import { begun, type LightChoice, selectedIds, selectionOf, withPressed } from '../lightSelection';
import type { LightSelecting } from '../useLightSelection';
import { useIsMultiLightDevice } from './useSelectable';

interface KeyboardGridProps {
  rows: readonly LayoutRow[];
  width: string;
  height: string;
  tabValue: string;
  selecting: LightSelecting;
  /** The one colour that the keyboard shows while it is calibrated. */
  reference?: string;
}

function toRgb(colour: string | undefined): Rgb | undefined {
  if (!colour) return undefined;
  const { r, g, b } = hexToRGB(colour);
  return [r, g, b];
}

/** Selects by painting. What the keyboard holds may not come between a press and its release, wherever that is. */
function usePainting(
  { now, choose, commit, keepDuring }: LightSelecting,
  idOf: (spot: BoardSpot) => string | undefined,
) {
  /** The browser may release the button before the last movement was drawn. */
  const painted = useRef<{ before: LightChoice; after: LightChoice }>(undefined);
  const holdBack = () => keepDuring(new Promise<void>((resolve) => {
    window.addEventListener('mouseup', () => {
      commit(painted.current!.after);
      painted.current = undefined;
      resolve();
    }, { once: true });
  }));
  const paint = usePaintSelection({
    selected: selectedIds(begun(now)),
    idOf,
    onChange: (ids) => {
      if (!painted.current) holdBack();
      const before = painted.current?.before ?? now;
      const after = withPressed(before, selectionOf(ids));
      painted.current = { before, after };
      choose(after);
    },
  });
  return {
    ...paint,
    start: (spot: BoardSpot) => {
      // A colour that is still being typed is for what was selected until now.
      flushSync(finishTyping);
      paint.start(spot);
    },
  };
}

/** The caps in their colours. In the custom effect they are selected, light by light where a cap has several. */
export function KeyboardGrid({ rows, width, height, tabValue, selecting, reference }: KeyboardGridProps) {
  const { t } = useTranslation();
  const { drafts } = useLightPage();
  const chosen = useStore(drafts.shown, (state) => state.chosen);
  const own = useBoardLight(rows, chosen);
  const music = useMusicLight(rows);
  const test = useMemo(() => reference && rows.flat().map(() => reference), [reference, rows]);
  const positions = useLedPositions(rows);
  const colourOf = useLightColour(chosen);
  const isCustom = useKeyboardSetting('effect') === LightEffect.CUSTOM;
  const isMulti = useIsMultiLightDevice();
  const { now, commit } = selecting;

  const cellsOf = ({ item }: PlacedKey) => positions.get(item.code ?? '') ?? [];
  const idOf = ({ key, light: at }: BoardSpot) => {
    if (!isMulti) return key.id;
    const cell = at === undefined ? undefined : cellsOf(key)[at];
    return !cell || cell.isNull ? undefined : String(cell.index);
  };
  const paint = usePainting(selecting, idOf);

  /** By the keyboard, a key with several lights is selected whole. */
  const press = (key: PlacedKey, clicks: number) => {
    // A screen reader presses the key itself, and none of its lights.
    if (clicks > 0 && !(isMulti && !usesMouse())) return;
    const ids = isMulti ? cellsOf(key).filter(({ isNull }) => !isNull).map(({ index }) => String(index)) : [key.id];
    const before = begun(now);
    const adds = ids.some((id) => !before[id]);
    commit(withPressed(now, { ...before, ...Object.fromEntries(ids.map((id) => [id, adds])) }));
  };

  const lightsOf = (key: PlacedKey) => cellsOf(key).map(({ isNull, index }): CapLight => (isNull
    ? { title: t('keyboardDriver.lightEffect.keyboardActions.noLightZone') }
    : { color: toRgb(colourOf(index)), selected: now.selected[index], checked: (now.breathing ?? now.selected)[index] })
  );

  const look = (key: PlacedKey): CapLook => {
    const name = key.item.code ?? getKeyLabel(key.item);
    const cap = { name, title: name, face: capLegend(key.item) };
    const isPainted = isCustom && tabValue === '0' && !reference;
    if (!isPainted || (isMulti && !cellsOf(key).length)) return { ...cap, passive: true };
    if (isMulti) return { ...cap, lights: lightsOf(key) };
    return { ...cap, selected: now.selected[key.id] === true, paint: toRgb(colourOf(key.item.index)) };
  };
  return (
    <Board
      layout={rows}
      width={width}
      height={height}
      light={test || music || own}
      look={look}
      paint={paint}
      onPress={press}
      label={t('keyboardDriver.lightEffect.keyboardActions.ariaLabel')}
    />
  );
}
