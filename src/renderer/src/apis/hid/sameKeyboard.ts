import type { HidDeviceEntry } from '@shared/channels';
import { standardUsage, standardUsagePage } from '@shared/protocol';

/**
 * Two equal keyboards list two equal interfaces of each kind: the second keyboard's is the second one, or what happens
 * on one keyboard would be told of the other.
 */
export function atSamePlace<T>(commandInterfaces: readonly T[], own: (entry: T) => boolean, candidates: readonly T[]) {
  return candidates[commandInterfaces.findIndex(own)] ?? candidates[0];
}

/** Another interface of the keyboard that takes commands at `path`, among all those of its model. */
export function otherInterface(
  listed: readonly HidDeviceEntry[],
  path: string | undefined,
  usagePage: number,
  usage: number,
): HidDeviceEntry | undefined {
  const withUsage = (page: number, wanted: number) =>
    listed.filter((entry) => entry.usagePage === page && entry.usage === wanted);
  return atSamePlace(
    withUsage(standardUsagePage.STANDARD, standardUsage.STANDARD),
    (entry) => entry.path === path,
    withUsage(usagePage, usage).filter((entry) => entry.path !== path),
  );
}
