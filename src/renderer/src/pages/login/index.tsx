import { CircleAlert, QrCode, RefreshCw } from 'lucide-react';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Navigate, useNavigate } from 'react-router';
import { Button, cn, Spinner } from '@/components/ui';
import { useUserStore } from '@/store/user';
import { useSignIn } from './useSignIn';
import './login.css';

/** Who is signed in already goes on to where signing in leads. */
export default function LoginPage() {
  const [isDone] = useState(() => useUserStore.getState().isLogin);
  return isDone ? <Navigate to="/light-sync/library" replace /> : <SignIn />;
}

function SignIn() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const container = useRef<HTMLDivElement>(null);
  const { isLoading, error, loginStatus, qrCodeExpired, refresh } = useSignIn(container);
  const showsCode = !isLoading && !error;

  return (
    <main className="login-page">
      <header>
        <QrCode size={32} strokeWidth={1.5} />
        <h1>{t('login.title')}</h1>
        <p>{t('login.subtitle')}</p>
      </header>
      <div className={cn('code', error && 'is-failed')}>
        <div ref={container} className={cn('frame', !showsCode && 'is-hidden')} inert={qrCodeExpired} />
        {showsCode && qrCodeExpired && (
          <button type="button" className="again" aria-label={t('login.refreshQr')} onClick={refresh}>
            <span>
              <RefreshCw size={20} />
            </span>
          </button>
        )}
        {isLoading && !error && (
          <div role="status" className="says">
            <Spinner size={24} />
            {t('login.loadingQr')}
          </div>
        )}
        {error && (
          <div role="alert" className="says">
            <CircleAlert size={28} strokeWidth={1.5} />
            <p>{error}</p>
            <Button look="primary" onClick={refresh}>{t('login.retry')}</Button>
          </div>
        )}
      </div>
      {showsCode && loginStatus !== 'success' && (
        <Button onClick={refresh}>
          <RefreshCw />
          {t('login.refreshQr')}
        </Button>
      )}
      <Button look="ghost" onClick={() => void navigate('/')}>{t('login.back')}</Button>
      <section>
        <h2>{t('login.instructionsTitle')}</h2>
        <ol>
          <li>
            <span>1.</span>
            {t('login.step1')}
          </li>
          <li>
            <span>2.</span>
            {t('login.step2')}
          </li>
          <li>
            <span>3.</span>
            {t('login.step3')}
          </li>
        </ol>
      </section>
    </main>
  );
}
