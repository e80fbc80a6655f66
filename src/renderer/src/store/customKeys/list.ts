import { followCustomKeys } from './keeperClient';
import type { CustomKeyItem } from './types';

/** Every change sets the time. Whoever shows the list draws again only what is another one. */
const isSame = (one: CustomKeyItem, other: CustomKeyItem) => one.key === other.key && one.updatedAt === other.updatedAt;

/** A product's custom keys as they change. All who follow them share one copy. */
class CustomKeyList {
  /** Missing until they are read. */
  items?: readonly CustomKeyItem[];
  private readonly followers = new Set<() => void>();
  private endReading?: () => void;

  constructor(private readonly productId: number) {}

  /** Returns what ends it. */
  readonly follow = (follower: () => void): () => void => {
    this.followers.add(follower);
    this.endReading ??= followCustomKeys(this.productId, (items) => {
      this.items = items.map((item) => this.items?.find((known) => isSame(item, known)) ?? item);
      for (const each of this.followers) each();
    });
    return () => {
      this.followers.delete(follower);
      if (this.followers.size === 0) this.leave();
    };
  };

  private leave() {
    this.endReading?.();
    this.endReading = undefined;
    this.items = undefined;
  }
}

const lists = new Map<number, CustomKeyList>();

export function customKeysOf(productId: number): CustomKeyList {
  let list = lists.get(productId);
  if (!list) lists.set(productId, list = new CustomKeyList(productId));
  return list;
}
