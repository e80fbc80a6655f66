import { vi } from 'vitest';
import { openService } from './onlineService';

vi.mock('@/locales/appToast', () => ({ appToast: { raw: vi.fn(), error: vi.fn() } }));
const reader = vi.hoisted(() => ({ work: async () => {} }));
/** What the reader of presets does meanwhile; it takes its time. */
export const whileReading = (work: () => Promise<void>) => void Object.assign(reader, { work });

// The reader of presets needs a browser's workers. This one knows a preset by its name.
vi.mock('@/store/presets/evaluate', () => {
  const read = (code: string) => {
    const named = /\bname: ?('(?:[^'\\]|\\.)*'|"(?:[^"\\]|\\.)*")/.exec(code)?.[1];
    if (!named) return { error: 'broken' };
    return {
      preset: { id: 'own', name: new Function(`return ${named}`)(), category: 3, params: [], _sourceCode: code },
    };
  };
  const evalPresetCodes = async (codes: string[]) => {
    await reader.work();
    return codes.map(read);
  };
  return { evalPresetCodes, evalPresetCode: async (code: string) => (await evalPresetCodes([code]))[0] };
});

/** The page's code as after a start: what was stored is all that it knows. */
export async function startStores() {
  vi.resetModules();
  const [user, materials, presets, api] = await Promise.all([
    import('@/store/user'),
    import('@/store/materials'),
    import('@/store/presets'),
    import('@/apis/service'),
  ]);
  user.watchSession();
  return {
    user: () => user.useUserStore.getState(),
    materials: () => materials.useMaterialStore.getState(),
    own: () => presets.useUserImperativePresetsStore.getState(),
    network: () => presets.useNetworkImperativePresetsStore.getState(),
    api,
  };
}

/** Signed in with an empty library. */
export async function signIn() {
  for (const kind of ['log', 'warn', 'error'] as const) vi.spyOn(console, kind).mockImplementation(() => {});
  const service = await openService();
  const stores = await startStores();
  await service.scan();
  stores.user().setIsLogin(true);
  await stores.user().getUserInfo();
  const { records } = await stores.api.getUserMaterials('42', { current: 1, size: 1000 });
  await stores.api.deleteUserMaterial(records.map(({ id }) => id));
  return { service, stores };
}

export type Stores = Awaited<ReturnType<typeof startStores>>;
export type Service = Awaited<ReturnType<typeof openService>>;
