/*
 * Ties the HID channels to the one HIDService held in the shared state. The service is looked up
 * at each request, so the handlers can be registered before it exists, and a request that comes
 * too early fails with an error. Writing with an answer differs from the rest: the caller's three
 * numbers are checked and turned into a test that picks the answer out of the incoming reports.
 */
import type { ExpectedResponse } from '@shared/channels';
import { repeatsRequest } from '@shared/protocol';
import { handle } from '../channels';
import { state } from '../state';
import type { HIDService } from './HIDService';

function service(): HIDService {
  if (!state.hidService) throw new Error('HID service not initialized');
  return state.hidService;
}

/** A wrong one would be noticed only when the keyboard answers, where nobody could be told. */
function checkExpected(expected: ExpectedResponse | null | undefined): asserts expected is ExpectedResponse {
  const { cmdId, addrLow, addrHigh } = expected ?? {};
  // Null and undefined became an empty object above, so they fail here like a missing field or 1.5
  // does.
  if (![cmdId, addrLow, addrHigh].every(Number.isInteger)) throw new TypeError('What answer is expected?');
}

export function setupHIDHandlers(): void {
  handle('hid:list-devices', async (filter) => {
    console.log('[HID IPC] hid:list-devices start', filter);
    const devices = await service().listDevices(filter);
    console.log('[HID IPC] hid:list-devices done', filter, devices.length);
    return devices;
  });
  handle('hid:open-device', (path) => service().openDevice(path));
  handle('hid:close-device', (path) => service().closeDevice(path));
  handle('hid:write', (path, data, priority) => service().write(path, data, priority));
  handle('hid:write-and-wait-response', async (path, data, expected, timeout, priority) => {
    // Must come before the write, so that a malformed request is rejected with nothing sent.
    checkExpected(expected);
    // Some systems deliver a report without its id in front.
    const isAnswer = (report: Uint8Array) => repeatsRequest(report, expected, 1) || repeatsRequest(report, expected, 0);
    return Array.from(await service().writeAndWaitResponse(path, data, isAnswer, timeout, priority));
  });
  handle('hid:get-opened-devices', () => service().getOpenedDevices());
}
