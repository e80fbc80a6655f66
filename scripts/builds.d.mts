/**
 * `currentBuild` resolves to the folder to run from, which `useBuild` then takes.
 */
export function currentBuild(
  out: string,
  fingerprint: () => string,
  make: (folder: string) => Promise<void>,
): Promise<string>;
export function useBuild(folder: string): void;
