import { nativeHid } from './hid/nativeHid';
import { startHost } from './host';

startHost({ hid: nativeHid() });
