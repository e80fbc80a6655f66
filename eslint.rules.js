import { readFileSync } from 'node:fs';
import path from 'node:path';
import tseslint from 'typescript-eslint';

const root = import.meta.dirname;
const ui = 'src/renderer/src';

const within = (file, folder) => file === folder || file.startsWith(`${folder}/`) || file.startsWith(`${folder}.`);
const fileOf = (context) => path.relative(root, context.filename).split(path.sep).join('/');

/** Where an import leads: a place in this repository, or nothing for a package. */
function placeOf(from, source) {
  if (source.startsWith('@shared/')) return source.replace('@shared', 'src/shared');
  if (source.startsWith('@/')) return source.replace('@', ui);
  if (source.startsWith('.')) return path.posix.join(path.posix.dirname(from), source);
  return undefined;
}

const isPackage = (source, name) => source === name || source.startsWith(name.endsWith(':') ? name : `${name}/`);

/** A page is what the table of pages loads; a frame is one too, without the pages that stand in it. */
const pageTable = readFileSync(path.join(root, ui, 'routers/pages.ts'), 'utf8');
const pages = [...pageTable.matchAll(/'@\/(pages\/[^']+)'/g)].map(([, page]) => `${ui}/${page}`)
  .sort((one, other) => other.length - one.length);
const pageOf = (file) => pages.find((page) => within(file, page));

/** Who may import whom, by the first row of the table that holds the file. */
const importTable = {
  meta: { schema: [{ type: 'array' }] },
  create(context) {
    const file = fileOf(context);
    const row = context.options[0].find(({ folder }) => within(file, folder));
    const refusal = (source, isType) => {
      const place = placeOf(file, source);
      if (!place) return !row.packages.some((name) => isPackage(source, name));
      if (pageOf(place) && pageOf(place) !== pageOf(file) && !within(file, `${ui}/routers`)) return true;
      return ![...row.may, ...(isType ? row.types ?? [] : [])].some((folder) => within(place, folder));
    };
    const check = (node) => {
      const source = node.source?.value;
      if (!row || typeof source !== 'string') return;
      const isType = node.importKind === 'type' || node.exportKind === 'type';
      if (refusal(source, isType))
        context.report({ node, message: `${pageOf(file) ?? row.folder} may not import ${source}` });
    };
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
    };
  },
};

/** `edit` itself, or a function named after it that takes a job or calls it, such as `changeSettings`. */
const isEdit = (node) =>
  node?.type === 'CallExpression' && /^(edit$|edit[A-Z]|change[A-Z])/.test(node.callee.name ?? '');
const isTurn = (parameter) => parameter.typeAnnotation?.typeAnnotation.typeName?.name === 'Turn';
const isJob = (node) =>
  (isEdit(node.parent) && node.parent.arguments.includes(node)) || (node.params?.some(isTurn) ?? false);

/** An edit inside a job waits for the turn that waits for it. */
const noEditInJob = {
  create: (context) => ({
    CallExpression(node) {
      if (!isEdit(node)) return;
      for (let around = node.parent; around; around = around.parent) {
        if (isJob(around))
          return context.report({ node, message: 'A job never calls `edit`: hand on its `kb` instead.' });
      }
    },
  }),
};

/** What only types can tell, for the files of a program that is there already. */
export const rulesOfTypes = (program) => ({
  files: ['**/*.{ts,tsx}'],
  plugins: { '@typescript-eslint': tseslint.plugin },
  languageOptions: { parser: tseslint.parser, parserOptions: { programs: [program] } },
  linterOptions: { reportUnusedDisableDirectives: 'off' },
  rules: { '@typescript-eslint/no-floating-promises': 'error' },
});

export default { rules: { 'import-table': importTable, 'no-edit-in-job': noEditInJob } };
