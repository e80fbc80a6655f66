import 'fake-indexeddb/auto';
import { AsyncLocalStorage } from 'node:async_hooks';
import { expect, vi } from 'vitest';
import { KeyboardRack, type PlugInOptions, type VirtualKeyboard } from '../../stand-ins/keyboard';
import { pause } from '../../src/shared/promises';
import { inProcessBridge } from './inProcessBridge';

const rack = new KeyboardRack();
const done = async () => ({ success: true });
const lightEngine = { pauseSync: vi.fn(done), resumeSync: vi.fn(done) };

type Bridge = ReturnType<typeof inProcessBridge>;
/** Whatever a page has started belongs to it, also when another one has been loaded since. */
const ofPage = new AsyncLocalStorage<Bridge>();
let newest: Bridge;
const window = Object.assign(new EventTarget(), { lightEngine });
Object.defineProperty(window, 'hidBridge', { get: () => (ofPage.getStore() ?? newest).hidBridge });
vi.stubGlobal('window', window);
// Messages leave the screen with its next picture.
vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw));
vi.stubGlobal('cancelAnimationFrame', clearTimeout);

/** The page's own code from here on up, on virtual keyboards, without a browser. */
async function loadPage() {
  const bridge = newest = inProcessBridge(rack.facility, (hear) => ofPage.run(bridge, hear));
  const [session, edits, areas, active, profiles, device, hid, database, notes] = await ofPage.run(
    bridge,
    () =>
      Promise.all([
        import('@/store/session'),
        import('@/store/edits'),
        import('@/apis/areas'),
        import('@/store/activeDevice'),
        import('@/store/profiles'),
        import('@/store/device'),
        import('@/apis/hid'),
        import('@/store/database'),
        import('@/store/edits/notes'),
      ]),
  );
  // Answers come within the same task, on a busy machine too: only silence lasts so long.
  areas.exchangeLimit.ms = 60;
  const { book } = notes;
  const save = book.save.bind(book);
  let noting: Promise<unknown>;
  book.save = (record) => {
    const saved = save(record);
    noting = saved.catch(() => {});
    return saved;
  };
  ofPage.run(bridge, session.followKeyboards);

  /** What a click on the keyboard's card does. */
  const connect = async (keyboard: VirtualKeyboard) => {
    const path = keyboard.path('command');
    const devices = await session.readAuthorizedDevices();
    const index = devices.findIndex((one) => one.path === path);
    await session.openKeyboard(index, devices[index]);
    return active.useActiveDeviceStore.getState().connectedDeviceId!;
  };
  return {
    session,
    edits,
    areas,
    profiles,
    device,
    hid,
    database,
    notes,
    connect,
    /** The same, and what the device pages do then. */
    open: async (keyboard: VirtualKeyboard) => {
      const id = await connect(keyboard);
      // What is read before the keyboard can report its changes is read again with the first one.
      if (keyboard.interfaces.some(({ role }) => role === 'sync'))
        await expect.poll(() => hid.deviceManager.getSyncConnection(id), { interval: 1 }).toBeDefined();
      await session.readKeyboard();
      return id;
    },
    /** What a page does has to begin here once there is more than one. */
    run: <T>(act: () => T): T => ofPage.run(bridge, act),
    /**
     * From now on it reaches nothing and hears nothing. What it has begun to note is stored, and nothing afterwards.
     * Gives the one that is loaded in its place.
     */
    kill: async () => {
      bridge.cut();
      for (let last; last !== noting; await pause(1)) await (last = noting);
      book.save = () => new Promise(() => {});
      for (const store of [database.db, book]) store.close();
      await bridge.dispose();
      // No program starts so soon that a keyboard still owes the last one an answer.
      await pause(50);
      vi.resetModules();
      return loadPage();
    },
  };
}

export const page = await loadPage();
export const { connect, edits, open, profiles } = page;
export const plugIn = (options: Partial<PlugInOptions> = {}) =>
  rack.plugIn({ productId: 12924, timing: { answer: 0, patience: 40 }, ...options });

/** 24 slots, 16 of them with a travel record: a random test's round is short, and a lost byte is soon seen. */
export const SMALL = '00 00 7C 32 18 01 18 10 01 03 21 01 04 04 00 00 01 90 01 7C 01 0A 00 FA 00 01 00 64 00 C8 00 64 '
  + '00 01 00 00 00 1E 00 1E 00 14 00 00 0C 0A 00 46 00 00 00';

export { lightEngine, rack };
