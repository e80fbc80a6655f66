/**
 * Reports that encryption is unavailable and throws on each attempt to encrypt or decrypt, so
 * callers must ask first.
 */
const missing = () => {
  throw new Error('Node.js reaches no protected storage');
};

export const safeStorage: Pick<
  Electron.SafeStorage,
  'isEncryptionAvailable' | 'getSelectedStorageBackend' | 'encryptString' | 'decryptString'
> = {
  isEncryptionAvailable: () => false,
  getSelectedStorageBackend: () => 'unknown',
  encryptString: missing,
  decryptString: missing,
};
