/*
 * Connects the IPC channels of the light engine to a single engine, which it also puts into the
 * shared state. Requests that change something answer with success once the engine's method has
 * finished, and `get-status` answers with the status itself. Sound, parameters and ready frames
 * come through `listen`, and their handlers pass nothing back.
 */
import { handle, listen } from '../channels';
import { state } from '../state';
import { LightEngine } from './LightEngine';

const done = { success: true };

/** The one light engine. It reaches keyboards through the HID service of the window that stands at that moment. */
export function setupLightEngineHandlers(): void {
  const engine = new LightEngine();
  state.lightEngine = engine;
  engine.setHIDService({
    writeAndWaitResponse: async (...args) => {
      // Looked up for each packet, so a replaced service is used from the next one on. Without a
      // service the write is rejected.
      if (!state.hidService) throw new Error('HID service not initialized');
      return state.hidService.writeAndWaitResponse(...args);
    },
  });

  /** Answers once `act` has come to its end. */
  const after = <Args extends unknown[]>(act: (...args: Args) => unknown) => async (...args: Args) => {
    // Awaiting also suits methods that return nothing, so one wrapper serves both kinds. An error
    // passes on to `handle`.
    await act(...args);
    return done;
  };
  // Unlike the others, a failure here is answered with `success: false` and its text.
  handle('light-engine:load-scene', async (scene) => {
    try {
      await engine.loadScene(scene);
      return done;
    } catch (error) {
      console.error('[LightEngine IPC] load-scene failed:', error);
      return { success: false, error: String(error) };
    }
  });
  handle('light-engine:unload-scene', after(() => engine.unloadScene()));
  handle('light-engine:start', after(() => engine.start()));
  handle('light-engine:stop', after(() => engine.stop()));
  handle('light-engine:add-device', after((device) => engine.addDevice(device)));
  handle('light-engine:remove-device', after((deviceId) => engine.removeDevice(deviceId)));
  handle('light-engine:clear-devices', after(() => engine.clearDevices()));
  handle('light-engine:get-status', () => engine.getStatus());
  handle('light-engine:pause-sync', after(() => engine.pauseSync()));
  handle('light-engine:resume-sync', after(() => engine.resumeSync()));
  handle('light-engine:pause-device-sync', after((id) => engine.pauseDeviceSync(id)));
  handle('light-engine:resume-device-sync', after((id) => engine.resumeDeviceSync(id)));

  listen('light-engine:update-audio', (data) => engine.updateAudio(data));
  listen('light-engine:update-params', (params) => engine.updateParams(params));
  listen('light-engine:sync-light-data', (lightData, deviceId) => engine.syncLightData(lightData, deviceId));
  console.log('[LightEngine] IPC 处理器已注册');
}
