/*
 * Builds the tree of the whole page: the theme outermost, then language and toasts, then an error
 * boundary around the routed pages and the parts that run beside them on every route.
 */
import { useEffect, useState } from 'react';
import { RouterProvider } from 'react-router/dom';
import { FirmwareBootloaderResumeWatcher, FirmwareUpgradeNotifier } from '@/components/firmware';
import { RunningMusic } from '@/components/music';
import { AppErrorBoundary } from '@/components/shell';
import { LanguageBootstrap } from '@/components/shell/LanguageBootstrap';
import { ThemeProvider, Toaster, TooltipProvider } from '@/components/ui';
import { createPageRouter } from '@/routers';
import { loadDevicePagesAhead } from '@/routers/loadAhead';

function PageRouter() {
  // Passing the function itself lets React create the router on mount and keep it; calling it here
  // would build another one at every render.
  const [router] = useState(createPageRouter);
  useEffect(loadDevicePagesAhead, []);
  return <RouterProvider router={router} />;
}

/** Theme, language and toasts go on working while an error screen stands in place of the pages. */
export const App = () => (
  <ThemeProvider>
    <LanguageBootstrap />
    <Toaster name="Lumivane" />
    <AppErrorBoundary mode="global">
      <TooltipProvider>
        <PageRouter />
      </TooltipProvider>
      <FirmwareUpgradeNotifier />
      <FirmwareBootloaderResumeWatcher />
      <RunningMusic />
    </AppErrorBoundary>
  </ThemeProvider>
);
