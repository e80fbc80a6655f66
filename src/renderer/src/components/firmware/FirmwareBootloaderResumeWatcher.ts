import { useEffect } from 'react';
import { resumeInBootloader } from '@/store/firmware';

/** Looks once, when the program starts, for a keyboard whose upgrade did not come to its end. */
export function FirmwareBootloaderResumeWatcher() {
  useEffect(() => void resumeInBootloader(), []);
  return null;
}
