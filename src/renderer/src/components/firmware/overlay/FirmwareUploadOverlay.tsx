/*
 * Covers the window while the firmware session asks for it and an image URL is known.
 * `useFirmwareUpgrade` supplies the current step, `upgradeStep` translates it into progress, phase
 * and icon, and the panel draws them. At the step 'selectBootLoader' the panel also gets the
 * choice of keyboard as its footer.
 */
import {
  CircleCheck,
  Download,
  FileCheck,
  LoaderCircle,
  type LucideIcon,
  Radar,
  RotateCcw,
  ShieldCheck,
  Upload,
  Usb,
} from 'lucide-react';
import { AlertDialog } from 'radix-ui';
import { useTranslation } from 'react-i18next';
import {
  getFirmwareUpgradeStepDescription,
  getFirmwareUpgradeStepTitle,
  type Step,
  upgradeStep,
  useFirmwareUpgradeSession,
} from '@/store/firmware';
import { BootLoaderDeviceGate } from './BootLoaderDeviceGate';
import { FirmwareTransferPanel } from './FirmwareTransferPanel';
import { useFirmwareUpgrade } from './useFirmwareUpgrade';
import './overlay.css';

const icons: Record<Step['icon'], LucideIcon> = {
  shield: ShieldCheck,
  restart: RotateCcw,
  ring: LoaderCircle,
  plug: Usb,
  radar: Radar,
  download: Download,
  file: FileCheck,
  upload: Upload,
  done: CircleCheck,
};

/** Lies over everything while a keyboard takes new firmware. Each image begins anew. */
export function FirmwareUploadOverlay() {
  const isShown = useFirmwareUpgradeSession((state) => state.showUploadOverlay);
  const firmwareUrl = useFirmwareUpgradeSession((state) => state.firmwareUrl);
  // The URL as key makes React discard the component and mount a new one when the image changes,
  // so no state of the hook carries over.
  return isShown && firmwareUrl ? <Upgrade key={firmwareUrl} /> : null;
}

/**
 * Radix would ask to close on Escape unless the event is prevented. As `open` is fixed too, the
 * overlay goes away only when `FirmwareUploadOverlay` stops rendering it.
 */
const stay = (event: Event) => event.preventDefault();

function Upgrade() {
  const { t } = useTranslation();
  // Everything the hook returns besides `step` is spread into `BootLoaderDeviceGate`, so those
  // names have to match its props.
  const { step, ...gate } = useFirmwareUpgrade();
  const { progress, phase, icon, turning = false } = upgradeStep(step);
  return (
    <AlertDialog.Root open>
      <AlertDialog.Portal>
        <AlertDialog.Content className="firmware-overlay" aria-busy onEscapeKeyDown={stay}>
          <AlertDialog.Title className="sr-only">
            {t('keyboardDriver.setting.firmware.uploadOverlayAriaLabel')}
          </AlertDialog.Title>
          <FirmwareTransferPanel
            progressValue={progress}
            title={getFirmwareUpgradeStepTitle(step)}
            description={
              <AlertDialog.Description asChild>
                <span>{getFirmwareUpgradeStepDescription(step)}</span>
              </AlertDialog.Description>
            }
            icon={icons[icon]}
            spin={turning}
            phaseIndex={phase}
            done={step === 'completed'}
            footer={step === 'selectBootLoader' && <BootLoaderDeviceGate {...gate} />}
          />
        </AlertDialog.Content>
      </AlertDialog.Portal>
    </AlertDialog.Root>
  );
}
