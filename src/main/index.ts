import { mkdirSync } from 'node:fs';
import path from 'node:path';
import { app } from 'electron';
import { nativeHid } from './hid/nativeHid';
import { startHost } from './host';

// Electron names the data folder as it names the product, and Linux tells "Lumivane" from "lumivane", where it has been
// from the first version on.
const dataFolder = path.join(app.getPath('appData'), 'lumivane');
mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
app.setPath('userData', dataFolder);

startHost({ hid: nativeHid() });
