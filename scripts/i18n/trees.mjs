/**
 * @typedef {string | string[]} Leaf
 * @typedef {{ [name: string]: Leaf | Tree }} Tree
 */

/**
 * Every text of a tree under its dotted key, in the tree's order. Lists stay lists.
 * @param {Tree} tree
 * @returns {Map<string, Leaf>}
 */
export function flatten(tree, path = '', leaves = new Map()) {
  for (const [name, node] of Object.entries(tree)) {
    if (typeof node === 'string' || Array.isArray(node)) leaves.set(path + name, node);
    else flatten(node, `${path}${name}.`, leaves);
  }
  return leaves;
}

/**
 * @param {Map<string, Leaf>} leaves
 * @returns {Tree}
 */
export function nest(leaves) {
  const tree = {};
  for (const [key, leaf] of leaves) {
    const names = key.split('.');
    const last = names.pop();
    let branch = tree;
    for (const name of names) branch = branch[name] ??= {};
    branch[last] = leaf;
  }
  return tree;
}
