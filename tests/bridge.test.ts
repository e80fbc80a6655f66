import { expect } from 'vitest';
import { scenario } from './scenario';

const infoRequest = [0x06, 0x12, 0x00, 0x00, 0x38, 0x4a, 0x00, 0x00];

scenario('the page reads a keyboard through the bridge', { keyboards: ['12924'] }, async ({ page }) => {
  const answer = await page.evaluate(async (request) => {
    const [entry] = await window.hidBridge!.listDevices({ usagePage: 0xff87, usage: 0x20 });
    await window.hidBridge!.openDevice(entry!.path);
    return window.hidBridge!.writeAndWaitResponse(entry!.path, request, { cmdId: 0x12, addrLow: 0, addrHigh: 0 });
  }, infoRequest);
  expect(answer[10]! + answer[11]! * 256).toBe(12924);
});
