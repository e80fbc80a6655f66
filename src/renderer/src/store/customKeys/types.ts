import type { ProductItems } from '@/store/database';

/** A key that opens an address or a program on the computer. */
export interface CustomKeyItem {
  key: string;
  /** 0 to 255, unique within the product. */
  slot: number;
  name: string;
  type: 'url' | 'app';
  target: string;
  /** In the database the whole picture as a text; on the page a short address, which lasts as long as the page. */
  coverImage?: string;
  /** "cover" fills the tile, "icon" is small. */
  coverMode?: 'cover' | 'icon';
  updatedAt: number;
}

export interface CustomKeysRow extends ProductItems<CustomKeyItem> {
  /** Ever given out; older lists only know those that they still have. */
  highestSlot?: number;
}
export type CustomKeyInput = Pick<CustomKeyItem, 'name' | 'type' | 'target' | 'coverImage' | 'coverMode'>;

/** Null takes a picture away; what is missing stays. */
export type CustomKeyPatch = { [Field in keyof CustomKeyInput]?: CustomKeyInput[Field] | null };
