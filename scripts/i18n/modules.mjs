/** Namespaces whose module exports another name than their own. */
const EXPORTS = new Map([['settings', 'settingsPage']]);
const exportOf = (namespace) => EXPORTS.get(namespace) ?? namespace;

const quoted = (text) => `'${text.replace(/[\\']/g, '\\$&')}'`;
const property = (name) => (/^([a-z_$][\w$]*|0|[1-9]\d*)$/i.test(name) ? name : quoted(name));

/**
 * @param {import('./trees.mjs').Leaf | import('./trees.mjs').Tree} node
 * @returns {string}
 */
function literal(node, indent = '') {
  if (typeof node === 'string') return quoted(node);
  const inner = `${indent}  `;
  if (Array.isArray(node)) {
    const items = node.map(quoted);
    const line = `[${items.join(', ')}]`;
    return line.length <= 80 ? line : `[\n${items.map((item) => `${inner}${item},\n`).join('')}${indent}]`;
  }
  return `{\n${
    Object.entries(node).map(([name, child]) => `${inner}${property(name)}: ${literal(child, inner)},\n`).join('')
  }${indent}}`;
}

/**
 * The files of the Spanish texts: one for each namespace and the index.
 * @param {import('./trees.mjs').Tree} tree
 * @returns {[file: string, source: string][]}
 */
export function modulesOf(tree) {
  const head = "import type { Resources } from '../shape';\n";
  const namespaces = Object.keys(tree);
  const imports = namespaces.toSorted().map((name) => `import { ${exportOf(name)} } from './${name}';\n`).join('');
  const members = namespaces.map((name) => `  ${exportOf(name) === name ? name : `${name}: ${exportOf(name)}`},\n`)
    .join('');
  return [
    ...Object.entries(tree).map(([name, texts]) => [
      `${name}.ts`,
      `${head}\nexport const ${exportOf(name)}: Resources['${name}'] = ${literal(texts)};\n`,
    ]),
    ['index.ts', `${head}${imports}\nexport const esESResources: Resources = {\n${members}};\n`],
  ];
}
