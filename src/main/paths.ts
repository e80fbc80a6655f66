import path from 'node:path';
import { app } from 'electron';

/** Everything the host is built into stands in one folder, beside those of the bridge script and the page. */
export const bridgeScript = () => path.join(import.meta.dirname, '../bridge/index.cjs');
export const pageFile = () => path.join(import.meta.dirname, '../page/index.html');

export const appIcon = () => path.join(app.getAppPath(), 'resources/icon.png');
export const presetGuide = () => path.join(app.getAppPath(), 'docs/AI_CANVAS2D_PRESET_GUIDE.md');
