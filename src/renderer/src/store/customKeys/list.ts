import { liveQuery, type Subscription } from 'dexie';
import { db } from '@/store/database';
import type { CustomKeyItem } from './types';

/** A product's custom keys as they change. Their pictures make them large, so all who follow them share one copy. */
export class CustomKeyList {
  /** Missing until they are read. */
  items?: readonly CustomKeyItem[];
  private readonly followers = new Set<() => void>();
  private reading?: Subscription;

  constructor(private readonly productId: number) {}

  /** Returns what ends it. */
  readonly follow = (follower: () => void): (() => void) => {
    this.followers.add(follower);
    this.reading ??= this.read();
    return () => {
      this.followers.delete(follower);
      if (this.followers.size === 0) this.leave();
    };
  };

  private read() {
    return liveQuery(() => db.customKeysSettings.get(this.productId)).subscribe({
      next: (row) => {
        this.items = row?.items ?? [];
        for (const follower of this.followers) follower();
      },
      error: (error) => console.error('[customKey] 读取自定义按键失败:', error),
    });
  }

  private leave() {
    this.reading?.unsubscribe();
    this.reading = undefined;
    this.items = undefined;
  }
}

const lists = new Map<number, CustomKeyList>();

export function customKeysOf(productId: number): CustomKeyList {
  let list = lists.get(productId);
  if (!list) lists.set(productId, (list = new CustomKeyList(productId)));
  return list;
}
