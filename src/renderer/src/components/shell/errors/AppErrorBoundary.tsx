import type { ErrorInfo, ReactNode } from 'react';
import { ErrorBoundary, type ErrorBoundaryProps } from 'react-error-boundary';
import { ComponentErrorFallback, GlobalErrorFallback } from './fallbacks';

type Shared = Omit<ErrorBoundaryProps, 'fallback' | 'fallbackRender' | 'FallbackComponent'>;

interface AppErrorBoundaryProps extends Shared {
  /** "global" fills the window, "component" only the place of what failed. */
  mode?: 'global' | 'component';
  children?: ReactNode;
}

const report = (error: unknown, info: ErrorInfo) =>
  console.error('ErrorBoundary caught an error:', error, info.componentStack);

/** Shows an error screen in place of its children when they cannot be drawn. */
export const AppErrorBoundary = ({ mode = 'component', ...props }: AppErrorBoundaryProps) => (
  <ErrorBoundary
    onError={report}
    {...props}
    FallbackComponent={mode === 'global' ? GlobalErrorFallback : ComponentErrorFallback}
  />
);
