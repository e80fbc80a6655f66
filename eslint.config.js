import path from 'node:path';
import hooks from 'eslint-plugin-react-hooks';
import tseslint from 'typescript-eslint';

const root = import.meta.dirname;
const ui = 'src/renderer/src';

/** Who may import whom: the first folder that holds the file decides. `types` may be imported as types only. */
const importTable = [
  { folder: 'src/shared', may: ['src/shared'] },
  { folder: 'src/main', may: ['src/main', 'src/shared'] },
  { folder: 'src/bridge', may: ['src/bridge', 'src/shared'] },
  { folder: `${ui}/data`, may: [`${ui}/data`, `${ui}/lib`, 'src/shared'] },
  { folder: `${ui}/lib`, may: [`${ui}/data`, `${ui}/lib`, 'src/shared'] },
  { folder: `${ui}/apis/hid`, may: [`${ui}/apis/hid`, `${ui}/data`, `${ui}/lib`, 'src/shared'] },
  { folder: `${ui}/apis/areas`, may: [`${ui}/apis`, `${ui}/data`, `${ui}/lib`, 'src/shared'] },
  {
    folder: `${ui}/store`,
    may: [`${ui}/store`, `${ui}/apis`, `${ui}/locales`, `${ui}/data`, `${ui}/lib`, 'src/shared'],
  },
  { folder: ui, may: [ui, 'src/shared'] },
  { folder: 'stand-ins/start.ts', may: ['stand-ins', 'src/main', 'src/shared'] },
  {
    folder: 'stand-ins', may: ['stand-ins', 'src/shared/channels', 'src/shared/keyboard/codes', `${ui}/data`],
    types: ['src'],
  },
];

const within = (file, folder) => file === folder || file.startsWith(`${folder}/`) || file.startsWith(`${folder}.`);

function target(from, source) {
  if (source.startsWith('@shared/')) return source.replace('@shared', 'src/shared');
  if (source.startsWith('@/')) return source.replace('@', ui);
  if (source.startsWith('.')) return path.posix.join(path.posix.dirname(from), source);
  return null;
}

const houseRules = {
  rules: {
    'import-table': {
      create(context) {
        const file = path.relative(root, context.filename).split(path.sep).join('/');
        const row = importTable.find((entry) => within(file, entry.folder));
        const check = (node) => {
          const to = node.source && target(file, node.source.value);
          if (!to || !row) return;
          const types = node.importKind === 'type' || node.exportKind === 'type' ? (row.types ?? []) : [];
          const page = /^src\/renderer\/src\/pages\/([^/]+\/)?/;
          const otherPage = page.test(file) && page.test(to) && file.match(page)[0] !== to.match(page)[0];
          if ([...row.may, ...types].some((folder) => within(to, folder)) && !otherPage) return;
          context.report({ node, message: `${row.folder} may not import ${to}` });
        };
        return {
          ImportDeclaration: check,
          ExportNamedDeclaration: check,
          ExportAllDeclaration: check,
          ImportExpression: (node) => check({ source: node.source.type === 'Literal' ? node.source : null, loc: node.loc }),
        };
      },
    },
  },
};

const rawChannels = (names) => ({
  '@typescript-eslint/no-restricted-imports': ['error', {
    paths: [{ name: 'electron', importNames: names, message: 'Use the typed wrapper.', allowTypeImports: true }],
  }],
});

export default tseslint.config(
  { ignores: ['dist', 'node_modules', 'coverage'] },
  ...tseslint.configs.recommended,
  {
    files: ['**/*.{ts,tsx}'],
    plugins: { house: houseRules, 'react-hooks': hooks },
    rules: {
      'house/import-table': 'error',
      'react-hooks/rules-of-hooks': 'error',
      'react-hooks/exhaustive-deps': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'with-single-extends' }],
    },
  },
  { files: ['src/main/**'], ignores: ['src/main/channels.ts'], rules: rawChannels(['ipcMain']) },
  { files: ['src/bridge/**'], ignores: ['src/bridge/channels.ts'], rules: rawChannels(['ipcRenderer']) },
  {
    files: ['pages', 'components', 'hooks'].map((folder) => `${ui}/${folder}/**`),
    rules: {
      '@typescript-eslint/no-restricted-imports': ['error', {
        patterns: [{
          group: ['@/apis/areas'], importNamePattern: '^(exchange$|set|reset|write)',
          message: 'A keyboard is changed through `edit` of @/store/edits.',
        }],
      }],
    },
  },
  { files: ['**/*.test.{ts,tsx}', 'tests/**'], rules: { 'house/import-table': 'off' } },
);
