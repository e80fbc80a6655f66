import path from 'node:path';
import { defineConfig } from 'vitest/config';
import { PATIENCE } from './tests/patience.ts';
import { aliases } from './vite.common.ts';

const patient = {
  testTimeout: 4 * PATIENCE,
  hookTimeout: 4 * PATIENCE,
  expect: { poll: { timeout: PATIENCE } },
};

export default defineConfig({
  resolve: { alias: { ...aliases, electron: path.resolve(import.meta.dirname, 'stand-ins/electron/index.ts') } },
  test: {
    projects: [
      {
        extends: true,
        test: { ...patient, name: 'unit', include: ['{src,stand-ins,scripts}/**/*.test.{ts,tsx}'] },
      },
      {
        extends: true,
        test: {
          ...patient,
          name: 'scenarios',
          include: ['tests/**/*.test.ts'],
          // Those need a machine of their own: `npm run usb`.
          exclude: ['tests/usb/**'],
          globalSetup: 'tests/setup.ts',
        },
      },
    ],
  },
});
