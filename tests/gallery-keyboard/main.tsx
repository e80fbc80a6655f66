/*
 * Mounts one gallery page, chosen by the page and theme parameters of the address; without them it
 * is the states sheet in dark.
 */
import './gallery.css';
import { createRoot } from 'react-dom/client';
import { TooltipProvider } from '@/components/ui';
import { AdvancedPage } from './AdvancedPage';
import { CalibrationPage } from './CalibrationPage';
import { LightingPage } from './LightingPage';
import { RemapPage } from './RemapPage';
import { StatesSheet } from './StatesSheet';
import { TravelPage } from './TravelPage';

const pages = {
  states: StatesSheet,
  remap: RemapPage,
  travel: TravelPage,
  advanced: AdvancedPage,
  calibration: CalibrationPage,
  lighting: LightingPage,
};

const query = new URLSearchParams(location.search);
/**
 * The name must be a key of pages, because the component is looked up by it directly.
 */
const name = (query.get('page') ?? 'states') as keyof typeof pages;
document.documentElement.className = query.get('theme') ?? 'dark';

const Page = pages[name];
/**
 * The states sheet takes the whole window; other pages keep 32px free above and 192px at the left.
 */
const frame = name === 'states' ? undefined : { position: 'absolute', inset: '32px 0 0 192px' } as const;

createRoot(document.getElementById('root')!).render(
  <TooltipProvider>
    <div style={frame}>
      <Page />
    </div>
  </TooltipProvider>,
);
