const escaped = (name: string) =>
  name.replace(/[\\']/g, '\\$&').replace(/\n/g, '\\n').replace(/\r/g, '\\r').replace(/\u2028/g, '\\u2028').replace(
    /\u2029/g,
    '\\u2029',
  );

const literally = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** The code with a new name. A code that says its name in another way keeps it. */
export function renameInCode(code: string, oldName: string, newName: string): string {
  const names = [oldName, escaped(oldName), JSON.stringify(oldName).slice(1, -1)].map(literally).join('|');
  return code.replace(new RegExp(`(?<![\\w$])name:\\s*['"](?:${names})['"]`), () => `name: '${escaped(newName)}'`);
}
