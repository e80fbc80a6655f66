import { type RefObject, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { getLoginConfig, type LoginMessage, WeChatLoginWebSocket } from '@/apis/service';
import { useTheme } from '@/components/ui';
import { firstCall } from '@/lib/firstCall';
import { type TextKey, translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { useUserStore } from '@/store/user';
import { type LoadAnswer, SignInFrame } from './SignInFrame';

interface View {
  isLoading: boolean;
  error: string | null;
  loginStatus: 'idle' | 'scanning' | 'success';
  qrCodeExpired: boolean;
}

const beginning: View = { isLoading: true, error: null, loginStatus: 'idle', qrCodeExpired: false };

const EXPIRES_AFTER = 5 * 60_000;
const SHOWS_WITHIN = 1000;
const LOADS_WITHIN = 12_000;
const REFRESH_QUIET = 600;

const loadFailures: Record<Exclude<LoadAnswer, 'ready'>, () => string> = {
  failed: () => translate('login.sdkLoadFailed'),
  late: () => translate('login.sdkLoadTimeout'),
  undefined: () => '微信登录 SDK 加载完成但 WxLogin 未定义',
};

const messageOr = (error: unknown, key: TextKey) => (error instanceof Error && error.message) || translate(key);

/** One code from its fetching to its end. `show` changes what the page says; after `end` it says nothing more. */
class Attempt {
  private socket: WeChatLoginWebSocket | null = null;
  private timers: number[] = [];
  private isOver = false;
  private isSuccess = false;
  /** Until the code comes after all. */
  private readonly late = translate('login.qrLoadFailed');

  constructor(
    private readonly frame: SignInFrame,
    private readonly isDark: boolean,
    private readonly onView: (change: (view: View) => Partial<View>) => void,
    private readonly onSuccess: () => void,
  ) {}

  async begin(): Promise<void> {
    this.show(beginning);
    let config;
    try {
      const loaded = await this.frame.loadWeChatSDK();
      if (loaded !== 'ready') throw new Error(loadFailures[loaded]());
      config = await getLoginConfig();
    } catch (error) {
      console.error('The sign-in code could not be fetched:', error);
      return this.show({ error: messageOr(error, 'login.generateQrFailed') });
    }
    if (this.isOver) return;
    const { appId, scope, redirectUrl, state } = config;
    const drawn = await this.frame.draw({
      self_redirect: true,
      appid: appId,
      scope: scope || 'snsapi_login',
      redirect_uri: encodeURIComponent(redirectUrl),
      state,
      color_scheme: this.isDark ? 'dark' : 'light',
    });
    if (this.isOver) return;
    if (drawn !== 'drawn') return this.show({ error: drawFailure(drawn) });
    const { late } = this;
    void this.frame.loaded(EXPIRES_AFTER).then((isLoaded) => {
      if (isLoaded && !this.isOver)
        this.onView(({ error }) => ({ isLoading: false, error: error === late ? null : error }));
    });
    this.after(LOADS_WITHIN, () => this.onView(({ isLoading, error }) => (isLoading ? { error: error ?? late } : {})));
    this.after(EXPIRES_AFTER, () => this.expire());
    this.after(SHOWS_WITHIN, async () => {
      this.show(await this.frame.look() ? { loginStatus: 'scanning' } : { error: translate('login.qrLoadFailed') });
    });
    if (state) this.startWebSocketLogin(state);
  }

  end(): void {
    this.isOver = true;
    this.timers.forEach(clearTimeout);
    this.socket?.close();
  }

  private startWebSocketLogin(state: string): void {
    this.socket = new WeChatLoginWebSocket(state, {
      onClose: () =>
        this.onView(({ error }) => ({
          error: error && error !== this.late ? error : translate('login.wsDisconnected'),
        })),
      onError: () => this.show({ error: translate('login.wsConnectFailed') }),
      onMessage: (message) => this.hear(message),
    });
    this.socket.connect();
  }

  private hear({ type, message }: LoginMessage): void {
    if (type === 'login_success' && !this.isSuccess) {
      this.isSuccess = true;
      this.show({ loginStatus: 'success' });
      this.end();
      this.onSuccess();
    }
    if (type === 'login_failed') this.show({ error: message || translate('login.loginFailed') });
    if (type === 'qr_expired') this.expire();
  }

  private expire(): void {
    this.frame.showExpired();
    this.show({ qrCodeExpired: true });
  }

  private show(change: Partial<View>): void {
    if (!this.isOver) this.onView(() => change);
  }

  private after(ms: number, act: () => void): void {
    this.timers.push(window.setTimeout(act, ms));
  }
}

function drawFailure(answer: 'undefined' | { error: string } | undefined): string {
  if (!answer) return translate('login.containerNotFound');
  return answer === 'undefined' ? translate('login.sdkNotLoaded') : answer.error || translate('login.initQrFailed');
}

/** Signs in by a code that a phone scans; `container` holds the frame with the code. */
export function useSignIn(container: RefObject<HTMLElement | null>): View & { refresh: () => void } {
  const navigate = useNavigate();
  const { t } = useTranslation();
  const { resolvedTheme } = useTheme();
  const [view, setView] = useState(beginning);
  const frame = useRef<SignInFrame>(null);
  const attempt = useRef<Attempt>(null);
  const isDark = useRef(true);
  useEffect(() => {
    isDark.current = resolvedTheme !== 'light';
  }, [resolvedTheme]);

  const enter = useCallback(async () => {
    try {
      await useUserStore.getState().getUserInfo();
      // Whoever has left the page meanwhile stays where they are.
      if (frame.current) await navigate('/light-sync/library');
    } catch (error) {
      console.error('The profile could not be fetched after the sign-in:', error);
      appToast.error('toast.getUserInfoFailed');
      // The code is used up: the page offers another one.
      setView((now) => ({ ...now, error: translate('login.loginFailed') }));
    }
  }, [navigate]);

  const begin = useCallback(() => {
    attempt.current?.end();
    if (!frame.current) return;
    const onView = (change: (view: View) => Partial<View>) => setView((now) => ({ ...now, ...change(now) }));
    attempt.current = new Attempt(frame.current, isDark.current, onView, () => void enter());
    void attempt.current.begin();
  }, [enter]);

  const title = t('login.title');
  useEffect(() => {
    frame.current = new SignInFrame(container.current!, title);
    begin();
    return () => {
      attempt.current?.end();
      frame.current?.remove();
      frame.current = null;
    };
  }, [container, title, begin]);

  const refresh = useMemo(() => firstCall(REFRESH_QUIET, begin), [begin]);
  return { ...view, refresh };
}
