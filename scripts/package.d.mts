/**
 * Empties the folder first, then builds the whole Electron application there.
 */
export function packageApplication(folder: string): Promise<void>;
