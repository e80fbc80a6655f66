import { ApiConstants, GamingKeyboard2, standardVendorId } from '@shared/protocol';
import { commandInterface } from '../constants';
import type { ReceiverEntry } from '../types';

/** The 2.4 GHz receiver. The keyboard behind it is described by the entry of its own product id. */
export const receiver_49271: ReceiverEntry = {
  identity: { productId: 49271, vendorId: standardVendorId.VESSA, ...commandInterface, isDongle: true },
  communication: { protocol: GamingKeyboard2, dataLength: ApiConstants.VESSA_DATA_LENGTH },
};
