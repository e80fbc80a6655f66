import hooks from 'eslint-plugin-react-hooks';
import tseslint from 'typescript-eslint';
import house from './eslint.rules.js';

/**
 * Relative to the repository root and with forward slashes, because the import rule compares paths
 * in that form.
 */
const ui = 'src/renderer/src';

/**
 * Who may import whom: the first folder that holds the file decides. `types` may be imported as types only, `packages`
 * are all that come from outside.
 */
const importTable = [
  { folder: 'src/shared', may: ['src/shared'], packages: [] },
  {
    folder: 'src/main',
    may: ['src/main', 'src/shared'],
    packages: ['node:', 'electron', 'node-hid', 'usb', '@napi-rs/canvas'],
  },
  { folder: 'src/bridge', may: ['src/bridge', 'src/shared'], packages: ['electron'] },
  { folder: `${ui}/data`, may: [`${ui}/data`, `${ui}/lib`, 'src/shared'], packages: [] },
  { folder: `${ui}/lib`, may: [`${ui}/data`, `${ui}/lib`, 'src/shared'], packages: [] },
  { folder: `${ui}/apis/hid`, may: [`${ui}/apis/hid`, `${ui}/data`, `${ui}/lib`, 'src/shared'], packages: [] },
  { folder: `${ui}/apis/areas`, may: [`${ui}/apis`, `${ui}/data`, `${ui}/lib`, 'src/shared'], packages: [] },
  { folder: `${ui}/apis/firmware`, may: [`${ui}/apis`, `${ui}/data`, `${ui}/lib`, 'src/shared'], packages: [] },
  {
    folder: `${ui}/apis/capture`,
    may: [`${ui}/apis/capture`, `${ui}/workers/timers`, `${ui}/data`, `${ui}/lib`, 'src/shared'],
    packages: [],
  },
  {
    folder: `${ui}/apis/service`,
    may: [`${ui}/apis/service`, `${ui}/locales`, `${ui}/data`, `${ui}/lib`, 'src/shared'],
    packages: [],
  },
  {
    folder: `${ui}/store`,
    may: [`${ui}/store`, `${ui}/apis`, `${ui}/workers`, `${ui}/locales`, `${ui}/data`, `${ui}/lib`, 'src/shared'],
    packages: ['zustand', 'dexie'],
  },
  {
    folder: `${ui}/locales`,
    may: [`${ui}/locales`, 'src/shared'],
    packages: ['i18next', 'react-i18next', 'sonner'],
  },
  {
    folder: `${ui}/workers`,
    may: [`${ui}/workers`, `${ui}/pages/lightSync/data`, `${ui}/data`, `${ui}/lib`, 'src/shared'],
    packages: ['quickjs-emscripten-core', '@jitl/quickjs-wasmfile-release-sync'],
  },
  {
    folder: `${ui}/components/stage`,
    may: [`${ui}/components/stage`, `${ui}/data`, `${ui}/lib`, 'src/shared'],
    packages: ['leafer-ui', '@leafer-in/editor'],
  },
  {
    folder: ui,
    may: [ui, 'src/shared'],
    packages: [
      'react',
      'react-dom',
      'react-error-boundary',
      'react-i18next',
      'react-router',
      'radix-ui',
      'lucide-react',
      'sonner',
      'next-themes',
      'zustand',
      'dexie-react-hooks',
      '@dnd-kit',
    ],
  },
  { folder: 'stand-ins/start.ts', may: ['stand-ins', 'src/main', 'src/shared'], packages: ['node:'] },
  {
    folder: 'stand-ins',
    may: ['stand-ins', 'src/shared/channels', 'src/shared/keyboard/codes', `${ui}/data`, `${ui}/pages/lightSync/data`],
    types: ['src'],
    packages: ['node:', 'ws', '@napi-rs/canvas'],
  },
];

/**
 * Refuses the given names of `electron` as values but lets them through as types. Both entries
 * that use it leave out their folder's `channels.ts`, so `src/main/channels.ts` may import
 * `ipcMain` and the rest of `src/main` may not.
 */
const rawChannels = (names) => ({
  '@typescript-eslint/no-restricted-imports': ['error', {
    paths: [{ name: 'electron', importNames: names, message: 'Use the typed wrapper.', allowTypeImports: true }],
  }],
});

/**
 * `void` is how a promise is dropped without a complaint from the floating-promise rule, so this
 * catches what that one lets pass. `void edit(…)` and `void changeSettings(…)` match, `void
 * editor()` doesn't, and neither does a method call such as `void store.edit()`, whose callee has
 * no name of its own.
 */
const notToldOf = {
  selector: 'UnaryExpression[operator="void"] > CallExpression[callee.name=/^(edit$|edit[A-Z]|change[A-Z])/]',
  message: 'Nobody hears of it when this fails: use `tell`.',
};
/**
 * Matches a `Date.now()` call anywhere inside a subtraction, as in `Date.now() - begun`. Two
 * stored times that are subtracted later contain no such call and go unnoticed.
 */
const settableClock = {
  selector: 'BinaryExpression[operator="-"] CallExpression[callee.object.name="Date"][callee.property.name="now"]',
  message: 'The clock can be set back meanwhile: `performance.now()` measures how long something takes.',
};
/**
 * Looks at the method's name alone: `kb.sendData(…)` matches whatever `kb` is, while a bare
 * `sendData(…)` doesn't. It is applied to the renderer without `apis` and `store`.
 */
const sending = {
  selector: 'CallExpression[callee.property.name=/^send(Data|ToDevice)/]',
  message: 'Only apis and store send to a keyboard; a page changes it through `edit` of @/store/edits.',
};

/**
 * The renderer's entry repeats `notToldOf` and `settableClock` because its `no-restricted-syntax`
 * would otherwise drop them there. Its name pattern refuses `exchange` itself but any name that
 * begins with `set`, `reset` or `write`. The last entry must stay below the first that turns the
 * house rules on, or tests would be held to the import table.
 */
export default tseslint.config(
  { ignores: ['dist', 'node_modules', 'coverage'] },
  ...tseslint.configs.recommended,
  {
    files: ['**/*.{ts,tsx}'],
    plugins: { house, 'react-hooks': hooks },
    rules: {
      'house/import-table': ['error', importTable],
      'house/no-edit-in-job': 'error',
      'no-restricted-syntax': ['error', notToldOf, settableClock],
      'react-hooks/rules-of-hooks': 'error',
      'react-hooks/exhaustive-deps': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'with-single-extends' }],
    },
  },
  { files: ['src/main/**'], ignores: ['src/main/channels.ts'], rules: rawChannels(['ipcMain']) },
  { files: ['src/bridge/**'], ignores: ['src/bridge/channels.ts'], rules: rawChannels(['ipcRenderer']) },
  {
    files: [`${ui}/**`],
    ignores: ['apis', 'store'].map((folder) => `${ui}/${folder}/**`),
    rules: {
      'no-restricted-syntax': ['error', notToldOf, settableClock, sending],
      '@typescript-eslint/no-restricted-imports': ['error', {
        patterns: [{
          group: ['@/apis/areas'],
          importNamePattern: '^(exchange$|set|reset|write)',
          message: 'A keyboard is changed through `edit` of @/store/edits.',
        }],
        paths: [{ name: '@shared/protocol', importNames: ['buildPacket'], message: 'Packets are built in apis.' }],
      }],
    },
  },
  // The measures run without Vitest.
  {
    files: ['tests/bench/**', 'tests/{harness,keyboard,window}.ts'],
    rules: { '@typescript-eslint/no-restricted-imports': ['error', 'vitest'] },
  },
  { files: ['**/*.test.{ts,tsx}', 'tests/**'], rules: { 'house/import-table': 'off', 'house/no-edit-in-job': 'off' } },
);
