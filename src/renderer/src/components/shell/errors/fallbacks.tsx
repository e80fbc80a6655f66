/*
 * Supplies the screens shown when drawing fails, for error boundaries and for routes. Boundary
 * fallbacks receive the error and a reset function as props, so they can offer a retry; route
 * fallbacks fetch the error with `useRouteError` and offer a reload or the way back. All of them
 * pass the error through `extractRouteError`, and the full screens share `ErrorScreen`.
 */
import { CornerUpLeft, RefreshCw, RotateCcw } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import type { FallbackProps } from 'react-error-boundary';
import { useRouteError } from 'react-router';
import { Button } from '@/components/ui';
import { GlitchText } from '../decor/GlitchText';
import { useCloseQuestion } from '../closeQuestion';
import { useGoBack } from '../useGoBack';
import { DeferredPixelBlast } from '../decor/DeferredPixelBlast';
import { ERROR_COLOR_SOFT, ERROR_GROUND } from './colours';
import { ErrorCard } from './ErrorCard';
import { type ErrorSummary, extractRouteError } from './extractRouteError';
import './errors.css';

/** The texts of these screens are fixed: they must stand even when the translations are what failed. */
const Retry = ({ onClick }: { onClick: () => void }) => (
  <Button look="primary" onClick={onClick}>
    <RotateCcw />
    重试
  </Button>
);

/**
 * Sets the flag before the reload begins, just as `CloseDialog` does before it closes the window.
 */
function reload() {
  // Nothing can be saved from here.
  useCloseQuestion.setState({ isQuitting: true });
  location.reload();
}

const Reload = ({ look }: { look?: 'primary' }) => (
  <Button look={look} onClick={reload}>
    <RefreshCw />
    刷新页面
  </Button>
);

/**
 * Takes separate strings instead of the summary, because `extractRouteError` builds a new object
 * on each render and an effect depending on that would log every time. Strings compare by value,
 * so the same error is logged once per mounted screen.
 */
function useErrorLog(tag: string, name?: string, message?: string, stack?: string) {
  useEffect(() => {
    console.error(`[ErrorBoundary:${tag}]`, name ?? '', message ?? '', stack ?? '');
  }, [tag, name, message, stack]);
}

interface ErrorScreenProps {
  heading: string;
  className?: string;
  error: ErrorSummary;
  actions: ReactNode;
}

/**
 * The heading is torn at full strength, scale 24, for three ticks of 50 ms in every 3 seconds.
 * Between these bursts the scale is 3.6, or 9.6 under the pointer.
 */
const ErrorScreen = ({ heading, className = '', error, actions }: ErrorScreenProps) => (
  <div role="alert" className={`error-screen ${className}`}>
    <DeferredPixelBlast colour={ERROR_GROUND} />
    <GlitchText
      className="heading"
      colour={ERROR_COLOR_SOFT}
      every={3000}
      lasting={150}
      range={24}
      still={0.15}
      near={0.4}
    >
      {heading}
    </GlitchText>
    <ErrorCard {...error} actions={actions} />
  </div>
);

/** For what fails outside of all pages. */
export function GlobalErrorFallback({ error, resetErrorBoundary }: FallbackProps) {
  // Anything can be thrown, and destructuring `null` would make this screen fail too. A thrown
  // text has none of these fields, so the log shows blanks for it while the card still shows the
  // text.
  const { name, message, stack } = (error ?? {}) as Partial<ErrorSummary>;
  useErrorLog('Global', name, message, stack);
  const actions = (
    <>
      <Retry onClick={resetErrorBoundary} />
      <Reload />
    </>
  );
  return <ErrorScreen heading="系统错误" error={extractRouteError(error)} actions={actions} />;
}

/** In place of one part of a page. */
export const ComponentErrorFallback = ({ error, resetErrorBoundary }: FallbackProps) => (
  <div role="alert" className="error-part">
    <GlitchText className="heading" colour={ERROR_COLOR_SOFT} every={4000} lasting={120} range={16} still={0.12}>
      加载失败
    </GlitchText>
    <p className="selectable font-mono">{extractRouteError(error).message}</p>
    <Button size="sm" onClick={resetErrorBoundary}>
      <RotateCcw size={14} />
      重试
    </Button>
  </div>
);

/** For the frame around all pages. */
export function RouteGlobalErrorFallback() {
  const error = extractRouteError(useRouteError());
  useErrorLog('RouteGlobal', error.name, error.message, error.stack);
  // There is no boundary to reset here, so reloading is the only action and takes the primary
  // look.
  return <ErrorScreen heading="系统错误" error={error} actions={<Reload look="primary" />} />;
}

/** In place of one page: the frame around it goes on working. */
export function RouteComponentErrorFallback() {
  const error = extractRouteError(useRouteError());
  const goBack = useGoBack();
  useErrorLog('RouteComponent', error.name, error.message, error.stack);
  // Going back comes first, since the frame around the page still works and the other pages may be
  // fine.
  const actions = (
    <>
      <Button look="primary" onClick={goBack}>
        <CornerUpLeft />
        返回
      </Button>
      <Reload />
    </>
  );
  return <ErrorScreen heading="加载失败" className="is-page" error={error} actions={actions} />;
}
