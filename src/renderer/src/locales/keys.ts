import 'i18next';
import type { Resources } from './resources/shape';

/** Entries named by numbers are reached with any number: which of them exist is known only at run time. */
type Segment<K> = K extends number ? `${number}` : K & string;

type Path<Tree, Leaf> = {
  [K in keyof Tree]: Tree[K] extends Leaf ? Segment<K>
    : Tree[K] extends string | string[] ? never
    : `${Segment<K>}.${Path<Tree[K], Leaf>}`;
}[keyof Tree];

/** A list, read whole with `returnObjects`. */
type ListKey = Path<Resources, string[]>;
/** A single text, or one element of a list. */
export type TextKey = Path<Resources, string> | `${ListKey}.${number}`;

type TextsByKey = { [K in TextKey | ListKey]: K extends ListKey ? string[] : string };

declare module 'i18next' {
  interface CustomTypeOptions {
    resources: { translation: TextsByKey };
    keySeparator: false;
    nsSeparator: false;
    returnNull: false;
  }
}
