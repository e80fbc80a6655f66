import { useMemo } from 'react';
import { placeKeys } from '@/components/keyboard';
import { useLedPositions } from '@/components/keyboard/useBoardLight';
import type { LayoutRow } from '@/data/deviceConfig';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { isMultiLight } from '@shared/keyboard';

export interface Selectable {
  code?: string;
  /** As the selection names it. */
  id: string;
}

export const useIsMultiLightDevice = () => useDeviceInfoStore((state) => isMultiLight(state.deviceInfoData.deviceType));

/** All that can be selected on the connected keyboard: its keys, or where they have several lights, those. */
export function useSelectable(rows: readonly LayoutRow[]): readonly Selectable[] {
  const isMulti = useIsMultiLightDevice();
  const positions = useLedPositions(rows);
  return useMemo(() => placeKeys(rows).flatMap(({ id, item: { code } }): Selectable[] => {
    if (!isMulti) return [{ code, id }];
    const lit = (positions.get(code ?? '') ?? []).filter(({ isNull }) => !isNull);
    return lit.map(({ index }) => ({ code, id: String(index) }));
  }), [rows, isMulti, positions]);
}
