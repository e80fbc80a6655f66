import { handle, listen } from '../channels';

const notYet = () => ({ success: false, error: 'The light engine is not available yet' });
const nothingRuns = () => ({ success: true });

/** Until the light engine stands, nothing can be started, and there is nothing to stop, to pause or to wait for. */
export function setupLightEngineHandlers(): void {
  handle('light-engine:load-scene', notYet);
  handle('light-engine:start', notYet);
  handle('light-engine:add-device', notYet);

  handle('light-engine:unload-scene', nothingRuns);
  handle('light-engine:stop', nothingRuns);
  handle('light-engine:remove-device', nothingRuns);
  handle('light-engine:clear-devices', nothingRuns);
  handle('light-engine:pause-sync', nothingRuns);
  handle('light-engine:resume-sync', nothingRuns);
  handle('light-engine:pause-device-sync', nothingRuns);
  handle('light-engine:resume-device-sync', nothingRuns);
  handle('light-engine:get-status', () => ({ running: false, mode: null, fps: 0, deviceCount: 0 }));

  listen('light-engine:update-audio', () => {});
  listen('light-engine:update-params', () => {});
  listen('light-engine:sync-light-data', () => {});
}
