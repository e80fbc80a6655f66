import { useState } from 'react';
import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import type { AppEntry } from '@shared/channels';

/** The programs that the system's menu offers, as soon as `scan` has found them. */
export function useApps() {
  const [apps, setApps] = useState<AppEntry[]>();
  const [loading, setLoading] = useState(false);

  const scan = async () => {
    if (apps || loading) return;
    if (!window.appsBridge) return appToast.error('toast.scanAppsUnsupported');
    setLoading(true);
    const answer = await window.appsBridge.scanStartMenu()
      .catch((error: Error) => ({ success: false, error: error.message, items: [] }));
    setLoading(false);
    if (answer.success) setApps(answer.items);
    else appToast.error('toast.scanFailed', { error: answer.error || translate('toast.unknownError') });
  };
  return { apps: apps ?? [], loading, scan };
}

/** Lets the user choose any file; nothing when there is none. */
export async function browseForApp(): Promise<AppEntry | null | undefined> {
  if (!window.appsBridge) return void appToast.error('toast.selectAppUnsupported');
  return (await window.appsBridge.pickFile()).entry;
}
