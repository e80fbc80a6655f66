import './gallery.css';
import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { ThemeProvider, Toaster, TooltipProvider } from '@/components/ui';
import { Live } from './Live';
import { Sheet } from './Sheet';
import { Trial } from './Trial';

/** `#live` shows everything in use, `#trial` is for tests; without either both themes lie side by side. */
const views: Record<string, ReactNode> = { '#live': <Live />, '#trial': <Trial /> };
const view = views[location.hash] ?? <Sheet />;

createRoot(document.getElementById('root')!).render(
  <ThemeProvider>
    <TooltipProvider>{view}</TooltipProvider>
    <Toaster name="Messages" />
  </ThemeProvider>,
);
