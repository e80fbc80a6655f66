/*
 * Turns the page tables of `./pages` into a hash router. Pages load when they are first visited,
 * under layouts that stay around them. Three paths only lead on: "/" to the workspace used last,
 * "/keyboard-driver" to the first device page and an unknown path to the hub. Once created, the
 * router reports its locations, which is how the next start finds that workspace.
 */
import { createHashRouter, type NonIndexRouteObject, replace, type RouteObject } from 'react-router';
import { CyberRouteLoading, PageOutlet } from '@/components/shell';
import { RouteComponentErrorFallback, RouteGlobalErrorFallback } from '@/components/shell/errors/fallbacks';
import { RootLayout } from '@/components/shell/RootLayout';
import { LightSyncLayout } from '@/components/sidebar';
import { lastWorkspacePath, persistLastWorkspaceFromPathname } from './lastWorkspace';
import {
  accountPages,
  designPages,
  devicePages,
  HubPage,
  loadDeviceFrame,
  loadSettings,
  menu,
  type PageEntry,
  studioPages,
} from './pages';

/**
 * An error climbs to the nearest route with an error element. Without this one it would reach the
 * root, whose fallback takes the place of the whole `RootLayout`.
 */
const whenItFails = { errorElement: <RouteComponentErrorFallback /> };

const loaded = (load: PageEntry['load']): NonIndexRouteObject => ({
  // React Router looks for the name `Component`, while the page modules have a default export.
  lazy: async () => ({ Component: (await load()).default }),
  hydrateFallbackElement: <CyberRouteLoading />,
});

/**
 * The paths are absolute, so a device page must begin with "/keyboard-driver", the path of its
 * parent route; React Router refuses it otherwise.
 */
const page = ({ path, load, keep = 'asleep' }: PageEntry): RouteObject => ({
  path,
  handle: { keep },
  ...whenItFails,
  ...loaded(load),
});

/** Leads on before anything is drawn. */
const leadTo = (target: () => string) => ({
  loader: () => replace(target()),
  element: null,
  hydrateFallbackElement: <CyberRouteLoading />,
});

/**
 * React Router ranks matches by how specific they are, so "*" gets only what nothing else fits.
 * Routes without a path add a layout and nothing to the address.
 */
const routes: RouteObject[] = [
  {
    element: (
      <RootLayout>
        <PageOutlet />
      </RootLayout>
    ),
    errorElement: <RouteGlobalErrorFallback />,
    children: [
      { path: '/', ...leadTo(lastWorkspacePath) },
      { path: '/hub', element: <HubPage studio={studioPages} />, ...whenItFails },
      { path: '/settings', ...loaded(loadSettings), ...whenItFails },
      ...Object.entries({ ...accountPages, ...designPages }).map(([path, load]) => ({
        path,
        ...loaded(load),
        ...whenItFails,
      })),
      {
        element: <LightSyncLayout menu={menu} />,
        handle: { keep: 'awake' },
        ...whenItFails,
        children: [
          {
            path: '/keyboard-driver',
            ...loaded(loadDeviceFrame),
            handle: { keep: 'awake' },
            ...whenItFails,
            children: [{ index: true, ...leadTo(() => devicePages[0].path) }, ...devicePages.map(page)],
          },
          ...studioPages.map(page),
        ],
      },
      { path: '*', ...leadTo(() => '/hub') },
    ],
  },
];

/** The path stands behind the "#" of the address, so a reload opens the same page again. */
export function createPageRouter() {
  const router = createHashRouter(routes);
  router.subscribe(({ location }) => persistLastWorkspaceFromPathname(location.pathname));
  // `subscribe` tells of later changes only, so the first location is noted by hand. A start at
  // "/light-sync/editor" stores "light-sync"; "/settings" names no workspace and leaves the stored
  // one alone.
  persistLastWorkspaceFromPathname(router.state.location.pathname);
  return router;
}
