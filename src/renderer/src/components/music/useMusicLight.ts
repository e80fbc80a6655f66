import { useEffect, useMemo } from 'react';
import type { LightColours, LightSource } from '@/components/keyboard';
import { useLightLineStore } from '@/components/keyboard/lightLine';
import { standsStill } from '@/components/shell/decor/frames';
import type { LayoutRow } from '@/data/deviceConfig';
import { getThemeGradientColor, parseStoredCustomColors } from '@/lib/musicTheme';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { useLightStore } from '@/store/device';
import { paramOf, useMusicStore } from '@/store/music';
import type { KeyPosition } from '@/workers/music/protocol';
import type { MusicKeys } from './keyPositions';
import { newestFrame } from './musicService';
import { useMusicKeys } from './useMusicKeys';

/** Weak light lets the case shine through, which is not black in every theme. */
function toColour([red, green, blue]: readonly number[]): string | null {
  const strength = Math.max(red, green, blue) / 255;
  return strength > 0 ? `rgb(${red / strength} ${green / strength} ${blue / strength} / ${strength})` : null;
}

/** Draws each frame once. */
function follow(rows: readonly LayoutRow[], keys: readonly KeyPosition[]): LightSource {
  const placeOf = new Map(keys.map(({ code, index }) => [code, index]));
  const places = rows.flat().map(({ code }) => placeOf.get(code ?? ''));
  let drawn: readonly number[] | null = null;
  return (): LightColours | null => {
    const frame = newestFrame();
    if (!frame || frame === drawn) return null;
    drawn = frame;
    return places.map((at) => (at === undefined ? null : toColour(frame.slice(at, at + 3))));
  };
}

/** For who wants less motion: what the music is played in, from left to right. */
function stillLight(rows: readonly LayoutRow[], { keyPosition, totalColumns }: MusicKeys, theme: string): LightColours {
  const stops = parseStoredCustomColors(theme);
  const columnOf = new Map(keyPosition.flat().map(({ code, col }) => [code, col]));
  return rows.flat().map(({ code }) => {
    const column = columnOf.get(code ?? '');
    return column === undefined ? null : toColour(getThemeGradientColor(stops, column / (totalColumns - 1)));
  });
}

/** The edge of the title bar shows what the music is played in; its beat would only flicker there. */
function useThemeLine(isShown: boolean): void {
  const theme = useMusicStore((state) => paramOf(state, 'themeColor'));
  useEffect(() => {
    if (!isShown) return;
    const stops = parseStoredCustomColors(theme).map((stop) => `rgb(${stop.join(' ')})`);
    useLightLineStore.setState({ line: `linear-gradient(90deg, ${stops.join(', ')})` });
    return () => useLightLineStore.setState({ line: undefined });
  }, [isShown, theme]);
}

/** The light of the running music for a board on the screen; nothing while the connected keyboard shows none. */
export function useMusicLight(rows: readonly LayoutRow[]): LightSource | undefined {
  const isOpen = useLightStore((state) => state.openMusicService);
  const isShown = useActiveDeviceStore((state) => state.connectedDeviceId !== null) && isOpen;
  const keys = useMusicKeys();
  const stillTheme = useMusicStore((state) => (standsStill() ? paramOf(state, 'themeColor') : null));
  useThemeLine(isShown);
  return useMemo(() => {
    if (!isShown) return undefined;
    return stillTheme === null ? follow(rows, keys.keyPosition.flat()) : stillLight(rows, keys, stillTheme);
  }, [isShown, rows, keys, stillTheme]);
}
