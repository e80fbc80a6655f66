import { ArrowDown, ArrowLeft, ArrowRight, ArrowUp, type LucideIcon, Space } from 'lucide-react';

/** Legends that are drawn, so that they match. */
export const drawnLegends: Readonly<Record<string, LucideIcon | undefined>> = {
  '↑': ArrowUp,
  '←': ArrowLeft,
  '↓': ArrowDown,
  '→': ArrowRight,
  _: Space,
};
