/**
 * Lists a library's parts, or throws when one lacks its notice.
 */
export function listParts(components: { name: string; version: string; licenses: { expression: string }[] }[]): string;
