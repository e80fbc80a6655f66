/** Modifiers and one main key, all by their names in `codeValues`. */
export interface ComboKeyItem {
  keydownCode: string;
  /** In the order in which the user chose them. */
  currentKey: string[];
}
