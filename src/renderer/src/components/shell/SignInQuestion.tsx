/*
 * Asks the user to sign in whenever some code sets `isOpen` in `useSignInQuestion`, and goes to
 * `/login` on consent. It holds no state of its own, so one mounted copy serves all callers.
 */
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { ConfirmDialog } from '@/components/ui';
import { useSignInQuestion } from '@/store/user';

const onOpenChange = (isOpen: boolean) => useSignInQuestion.setState({ isOpen });

export function SignInQuestion() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  return (
    <ConfirmDialog
      open={useSignInQuestion((state) => state.isOpen)}
      onOpenChange={onOpenChange}
      title={t('login.title')}
      about={t('toast.pleaseLogin')}
      cancel={t('common.cancel')}
      act={t('login.title')}
      onAct={() => void navigate('/login')}
    />
  );
}
