import path from 'node:path';
import { openBuiltPage } from '../support/builtPage';

/** The presets' page, built, in a browser. */
export const openPresets = () => openBuiltPage(path.join(import.meta.dirname, 'vite.config.ts'), '?show=none');
