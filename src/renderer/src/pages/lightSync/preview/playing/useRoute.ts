import { useCallback, useState } from 'react';
import { useLocation, useNavigate, useNavigationType } from 'react-router';
import { PREVIEW_PATH, type PreviewRouteState } from '@/data/materials';

const nothing: PreviewRouteState = {};

/** The page goes on behind others; what their ways carry is not for it. */
export function useRoute() {
  const { pathname, state } = useLocation();
  const navigate = useNavigate();
  const isHere = pathname === PREVIEW_PATH;
  const [kept, setKept] = useState<unknown>(null);
  if (isHere && kept !== state) setKept(state);
  // Before the user's next press, which counts by what this says.
  const replaceRoute = useCallback(
    (next: PreviewRouteState) =>
      queueMicrotask(() => void navigate(PREVIEW_PATH, { replace: true, state: next, flushSync: true })),
    [navigate],
  );
  const leaveForLibrary = useCallback(() => void navigate('/light-sync/library', { replace: true }), [navigate]);
  /** Nobody has asked for it just now: the page was loaded again, or the user went back. */
  const isOld = useNavigationType() === 'POP';
  return {
    isHere,
    isOld,
    route: ((isHere ? state : kept) ?? nothing) as PreviewRouteState,
    replaceRoute,
    leaveForLibrary,
  };
}
