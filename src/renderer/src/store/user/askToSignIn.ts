import { create } from 'zustand';
import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';

/** Whether a question leads to where one signs in. */
export const useSignInQuestion = create(() => ({ isOpen: false }));

/**
 * For what only a user can do: says so, and leads to where one signs in. Whoever uses keys is asked: a message would be gone
 * before they reach its button, and a dialog would keep them from it.
 */
export function askToSignIn(navigate: (path: string) => unknown): void {
  if (document.activeElement?.matches(':focus-visible')) return useSignInQuestion.setState({ isOpen: true });
  const action = { label: translate('login.title'), onClick: () => void navigate('/login') };
  appToast.error('toast.pleaseLogin', undefined, { action });
}
