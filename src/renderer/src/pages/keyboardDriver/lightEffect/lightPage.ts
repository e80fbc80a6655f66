import { createContext, useContext } from 'react';
import { Later } from '@/lib/later';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { createColourDrafts } from './colourDrafts';

/** Never changes a keyboard that took the place of the one for which it was meant. */
class LaterForKeyboard extends Later {
  override run<T>(act: () => Promise<T>): Promise<T | undefined> {
    const { connectedDeviceId: id } = useActiveDeviceStore.getState();
    return super.run(async () => (useActiveDeviceStore.getState().connectedDeviceId === id ? act() : undefined));
  }
}

/** What the keyboard and the tabs of one page share beside the selection. */
export const createLightPage = () => ({
  drafts: createColourDrafts(),
  /** Changes that wait until the user has stopped to choose. Leaving a tab cancels them, leaving the page does not. */
  waiting: {
    backEffect: new LaterForKeyboard(400),
    zoneEffect: new LaterForKeyboard(300),
    colour: new LaterForKeyboard(300),
  },
});

type LightPage = ReturnType<typeof createLightPage>;

export const LightPageContext = createContext<LightPage | null>(null);

export function useLightPage(): LightPage {
  const page = useContext(LightPageContext);
  if (!page) throw new Error('useLightPage must be used on the lighting page');
  return page;
}
