import type { HidDeviceEntry } from '@shared/channels';

/** What the host needs of the machine's HID and USB: the real one and the virtual keyboards both offer it. */
export interface HidFacility {
  list(): Promise<HidDeviceEntry[]>;
  open(path: string): Promise<HidHandle>;
  /** Any USB device, not only keyboards. Both return their remover. */
  onAttach(listener: (device: UsbIds) => void): () => void;
  onDetach(listener: (device: UsbIds) => void): () => void;
}

/** Data and errors come in order of arrival; listeners are set right after opening, before any await. */
export interface HidHandle {
  /** The whole report, its id first; resolves with the count of bytes written. */
  write(report: readonly number[]): Promise<number>;
  close(): Promise<void>;
  onData(listener: (report: Uint8Array) => void): void;
  onError(listener: (error: Error) => void): void;
}

export interface UsbIds {
  vendorId: number;
  productId: number;
}
