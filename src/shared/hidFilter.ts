import type { HidDeviceEntry, HidFilter } from './channels';

const fields = ['vendorId', 'productId', 'usagePage', 'usage'] as const;

/** A field that is missing or 0 filters nothing. */
export const matchesFilter = (entry: HidDeviceEntry, filter: HidFilter) =>
  fields.every((field) => !filter[field] || entry[field] === filter[field]);
