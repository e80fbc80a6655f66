import { isHostEnvironment } from '@/lib/environment';
import { browserHid } from './browserHid';
import { requireHidBridge } from './hostBridge';
import { HostHIDAdapter } from './HostHIDAdapter';
import type { ConnectRequest } from './IHIDDevice';
import { WebHIDDevice } from './WebHIDDevice';

/** The way to HID devices: through the host, or those that the browser was allowed. */
export const transport = () => (isHostEnvironment() ? HostHIDAdapter : WebHIDDevice);

interface Model {
  vendorId: number;
  productId: number;
}

/** Everything that keyboards of this model show on the bus at this moment. Each entry can be connected. */
export async function listInterfaces({ vendorId, productId }: Model): Promise<ConnectRequest[]> {
  const model = { vendorId, productId };
  if (isHostEnvironment()) {
    const entries = await requireHidBridge().listDevices(model);
    return entries.map(({ path, usagePage, usage, product: productName }) => ({
      ...model,
      productName,
      path,
      usagePage,
      usage,
    }));
  }
  const granted = (await browserHid()?.getDevices()) ?? [];
  return granted
    .filter((device) => device.vendorId === vendorId && device.productId === productId)
    .flatMap((deviceObject) =>
      deviceObject.collections.map(({ usagePage, usage }) => ({
        ...model,
        productName: deviceObject.productName,
        usagePage,
        usage,
        deviceObject,
      }))
    );
}
