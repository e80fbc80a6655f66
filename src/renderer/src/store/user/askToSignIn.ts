import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';

/** For what only a user can do: says so, and leads to where one signs in. */
export function askToSignIn(navigate: (path: string) => unknown): void {
  const action = { label: translate('login.title'), onClick: () => void navigate('/login') };
  appToast.error('toast.pleaseLogin', undefined, { action });
}
