/*
 * Builds the data for dragging a switch onto a key, and recognises them again on the other side.
 * The guards look at the kind alone, so each sort of data needs a kind of its own.
 */
import type { DropTarget } from '@/components/keyboard';
import type { AxisTypeEntry } from '@/data/deviceConfig';

export const labelOf = ({ textValue, value }: AxisTypeEntry) => textValue ?? value;

export const axisTypeDragData = (option: AxisTypeEntry) =>
  ({ kind: 'axisType', valueStr: option.value, option }) as const;
export const axisKeyTarget = (index: number): DropTarget & { data: AxisKeyDropData } => ({
  id: `axis-drop-${index}`,
  data: { kind: 'axisKeyTarget', index },
});

interface AxisKeyDropData {
  kind: 'axisKeyTarget';
  index: number;
}

/**
 * The test for null is needed, as its typeof is "object" too.
 */
const isOfKind = (data: unknown, kind: string) =>
  typeof data === 'object' && data !== null && (data as { kind?: unknown }).kind === kind;

export const isAxisTypeDragData = (data: unknown): data is ReturnType<typeof axisTypeDragData> =>
  isOfKind(data, 'axisType');
export const isAxisKeyDropData = (data: unknown): data is AxisKeyDropData => isOfKind(data, 'axisKeyTarget');
