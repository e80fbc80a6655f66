import { createContext, useContext } from 'react';
import { LaterEdit } from '@/store/edits';
import { createColourDrafts } from './colourDrafts';

/** What the keyboard and the tabs of one page share beside the selection. */
export const createLightPage = () => ({
  drafts: createColourDrafts(),
  /** Changes that wait until the user has stopped to choose, or chooses another tab. */
  waiting: {
    backEffect: new LaterEdit(400),
    zoneEffect: new LaterEdit(300),
    colour: new LaterEdit(300),
  },
});

type LightPage = ReturnType<typeof createLightPage>;

export const LightPageContext = createContext<LightPage | null>(null);

export function useLightPage(): LightPage {
  const page = useContext(LightPageContext);
  if (!page) throw new Error('useLightPage must be used on the lighting page');
  return page;
}
