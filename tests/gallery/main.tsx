import './gallery.css';
import { createRoot } from 'react-dom/client';
import { ThemeProvider, Toaster, TooltipProvider } from '@/components/ui';
import { Live } from './Live';
import { Sheet } from './Sheet';

/** `#live` shows everything in use; without it both themes lie side by side. */
const view = location.hash === '#live' ? <Live /> : <Sheet />;

createRoot(document.getElementById('root')!).render(
  <ThemeProvider>
    <TooltipProvider>{view}</TooltipProvider>
    <Toaster name="Messages" />
  </ThemeProvider>,
);
