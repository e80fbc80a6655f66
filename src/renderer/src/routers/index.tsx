import { createHashRouter, type NonIndexRouteObject, replace, type RouteObject } from 'react-router';
import { ComingPage, CyberRouteLoading, PageOutlet } from '@/components/shell';
import { RouteComponentErrorFallback, RouteGlobalErrorFallback } from '@/components/shell/errors/fallbacks';
import { lastWorkspacePath } from '@/components/shell/lastWorkspace';
import { RootLayout } from '@/components/shell/RootLayout';
import { LightSyncLayout } from '@/components/sidebar';
import { HubPage } from '@/pages/hub';
import { devicePages, loadDeviceFrame, type PageEntry, studioPages } from './pages';

const whenItFails = { errorElement: <RouteComponentErrorFallback /> };

const loaded = (load: NonNullable<PageEntry['load']>): NonIndexRouteObject => ({
  lazy: async () => ({ Component: (await load()).default }),
  hydrateFallbackElement: <CyberRouteLoading />,
});

const page = ({ path, title, load, keep = 'asleep' }: PageEntry): RouteObject => ({
  path,
  handle: { keep },
  ...whenItFails,
  ...(load ? loaded(load) : { element: <ComingPage title={title} /> }),
});

/** Leads on before anything is drawn. */
const leadTo = (target: () => string) => ({
  loader: () => replace(target()),
  element: null,
  hydrateFallbackElement: <CyberRouteLoading />,
});

const existingPaths = new Set([
  ...devicePages.map((entry) => ({ ...entry, path: `/keyboard-driver/${entry.path}` })),
  ...studioPages.map((entry) => ({ ...entry, path: `/light-sync/${entry.path}` })),
].flatMap(({ path, load }) => (load ? [path] : [])));

/** Nobody wants to begin on a page that is still to come. */
function startPath() {
  const path = lastWorkspacePath();
  return existingPaths.has(path) ? path : '/hub';
}

const routes: RouteObject[] = [
  {
    element: <RootLayout><PageOutlet /></RootLayout>,
    errorElement: <RouteGlobalErrorFallback />,
    children: [
      { path: '/', ...leadTo(startPath) },
      { path: '/hub', element: <HubPage />, ...whenItFails },
      { path: '/settings', ...loaded(() => import('@/pages/settings')), ...whenItFails },
      { path: '/login', ...loaded(() => import('@/pages/login')), ...whenItFails },
      { path: '/profile', ...loaded(() => import('@/pages/profile')), ...whenItFails },
      {
        element: <LightSyncLayout />,
        handle: { keep: 'awake' },
        ...whenItFails,
        children: [
          {
            path: '/keyboard-driver',
            ...loaded(loadDeviceFrame),
            handle: { keep: 'awake' },
            ...whenItFails,
            children: [{ index: true, ...leadTo(() => '/keyboard-driver/light-effect') }, ...devicePages.map(page)],
          },
          ...studioPages.map((entry) => page({ ...entry, path: `/light-sync/${entry.path}` })),
        ],
      },
      { path: '*', ...leadTo(() => '/hub') },
    ],
  },
];

/** The path stands behind the "#" of the address, so a reload opens the same page again. */
export const createPageRouter = () => createHashRouter(routes);
