/*
 * Joins page code to the HID service within one process. A request is copied, waits for a task,
 * runs on the service, and its copied result waits for another; an event takes one such step to
 * the listeners. `cut` sets the flag that stops both directions, while `dispose` shuts down the
 * service itself.
 */
import { HIDService } from '../../src/main/hid/HIDService';
import type { HidFacility } from '../../src/main/hid/facility';
import type { HidBridge } from '../../src/shared/bridge';
import type { EventChannel, Events, RequestChannel, Requests } from '../../src/shared/channels';
import { repeatsRequest } from '../../src/shared/protocol';

type Listener = (payload: unknown) => void;

const nextTask = () =>
  new Promise<void>((resolve) => {
    setImmediate(resolve);
  });

/**
 * The page's `hidBridge` over the real HID service, without a browser between them. As between two processes,
 * everything crosses as a copy and in a task of its own, in the order of sending. `inPage` calls what the page hears with.
 */
export function inProcessBridge(facility: HidFacility, inPage = (hear: () => void) => hear()) {
  const listeners = new Map<EventChannel, Set<Listener>>();
  let isCut = false;
  /** What is sent or answered after the cut stays on its way for ever. */
  const cross = async () => {
    // The flag is read after the wait, so a cut also catches what was already crossing. The caller
    // then gets neither a result nor an error.
    await nextTask();
    if (isCut) await new Promise(() => {});
  };

  const hear = <C extends EventChannel>(channel: C) => (callback: (payload: Events[C]) => void) => {
    // A new function for each subscription: a callback that is registered twice is called twice,
    // and each unsubscribing removes just its own.
    const listener: Listener = (payload) => callback(payload as Events[C]);
    const ofChannel = listeners.get(channel) ?? new Set();
    listeners.set(channel, ofChannel.add(listener));
    return () => {
      ofChannel.delete(listener);
    };
  };

  const service = new HIDService(facility, async (channel, ...[payload]) => {
    const copy = structuredClone(payload);
    await nextTask();
    if (isCut) return;
    // The list is copied first, so listeners that come or go during the round do not change who
    // hears this event.
    for (const listener of [...listeners.get(channel) ?? []]) inPage(() => listener(copy));
  });

  const ask =
    <C extends RequestChannel>(
      channel: C,
      answer: (...args: Parameters<Requests[C]>) => Promise<ReturnType<Requests[C]>>,
    ) =>
    async (...args: Parameters<Requests[C]>): Promise<ReturnType<Requests[C]>> => {
      // Copied before the first wait, so the caller may reuse its arrays at once.
      const copies = structuredClone(args);
      await cross();
      try {
        const result = structuredClone(await answer(...copies));
        await cross();
        return result;
      } catch (error) {
        await cross();
        // Only text comes across: an `Error('gone')` from `hid:write` arrives as "Error invoking
        // remote method 'hid:write': Error: gone", without its class or fields.
        throw new Error(`Error invoking remote method '${channel}': ${error}`);
      }
    };

  const hidBridge: HidBridge = {
    listDevices: ask('hid:list-devices', (filter) => service.listDevices(filter)),
    openDevice: ask('hid:open-device', (path) => service.openDevice(path)),
    closeDevice: ask('hid:close-device', (path) => service.closeDevice(path)),
    write: ask('hid:write', (path, data, priority) => service.write(path, data, priority)),
    writeAndWaitResponse: ask('hid:write-and-wait-response', async (path, data, expected, timeout, priority) => {
      // A function cannot be cloned, so the page sends the expected bytes and the check is made on
      // this side.
      const isAnswer = (report: Uint8Array) =>
        repeatsRequest(report, expected, 1) || repeatsRequest(report, expected, 0);
      return [...await service.writeAndWaitResponse(path, data, isAnswer, timeout, priority)];
    }),
    getOpenedDevices: ask('hid:get-opened-devices', async () => service.getOpenedDevices()),
    onData: hear('hid:data'),
    onDisconnect: hear('hid:disconnect'),
    onDeviceChanged: hear('hid:device-changed'),
  };

  const cut = () => {
    isCut = true;
  };
  return { hidBridge, cut, dispose: () => service.dispose() };
}
