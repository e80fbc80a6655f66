/** Joins class names; what is false or missing drops out. The kit's styles lie in a layer, so utilities always win. */
export const cn = (...names: (string | false | null | undefined)[]) => names.filter(Boolean).join(' ');
