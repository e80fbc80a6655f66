import { DeviceChoice, type DeviceChoiceProps } from '@/components/devices';
import { Badge, Button } from '@/components/ui';
import { texts } from '../texts';

/** What a frame around the library can tell of a preview that goes on behind it. */
export interface StatusBarDescription {
  deviceOptions: DeviceChoiceProps['options'];
  selectedDeviceIds: readonly string[];
  onDeviceSelectionChange: DeviceChoiceProps['onChange'];
  /** Where the host is missing, the user must let the page reach each keyboard. */
  hasHost: boolean;
  onConnect: () => void;
  isConnecting: boolean;
  deviceCount: number;
  /** A material played last. */
  isPlaying: boolean;
  onReturn: () => void;
}

const t = texts.statusBar;

export const StatusBar = (props: StatusBarDescription) => (
  <>
    <DeviceChoice
      options={props.deviceOptions}
      selected={props.selectedDeviceIds}
      onChange={props.onDeviceSelectionChange}
    />
    {!props.hasHost && (
      <Button disabled={props.isConnecting} onClick={props.onConnect}>
        {props.isConnecting ? t.connecting : t.connect}
      </Button>
    )}
    <Badge tone="success">{t.running(props.deviceCount)}</Badge>
    <Button onClick={props.onReturn}>{props.isPlaying ? t.goOn : t.back}</Button>
  </>
);
