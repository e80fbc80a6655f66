import type { Area } from '@/apis/areas';
import { withActiveDeviceBatch } from '@/store/deviceBatch';
import { activeConnection } from '@/store/edits';

/** Reads an area of the active keyboard; its store takes the bytes as they come. */
export const readArea = (area: Area) => withActiveDeviceBatch(() => activeConnection().read(area));
