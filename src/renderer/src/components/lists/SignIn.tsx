import { LogIn } from 'lucide-react';
import { useNavigate } from 'react-router';
import { Button, EmptyState } from '@/components/ui';

/** In place of the user's own list. Whoever was signed out meanwhile has lost nothing. */
export function SignIn() {
  const navigate = useNavigate();
  return (
    <EmptyState
      icon={<LogIn />}
      title="登录后可查看我的素材"
      actions={<Button look="primary" size="lg" onClick={() => void navigate('/login')}>去登录</Button>}
    />
  );
}
