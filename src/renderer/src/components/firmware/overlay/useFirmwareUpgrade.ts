/*
 * Runs one firmware upgrade for each mount of the overlay and gives the component its state and
 * handlers. The effect creates a `Run`, and `start` passes `upgradeFirmware` the callbacks that
 * fill the state shown here. When the upgrade needs a bootloader it waits on a promise in the
 * `Run`, which `onContinue` settles with an opened connection and unmounting settles with 'abort'.
 * What finishes after unmounting is checked against `isAlive`, so an ended run shows no failure.
 */
import { useEffect, useRef, useState } from 'react';
import { deviceManager } from '@/apis/hid';
import { type TextKey, translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { Refusal } from '@/store/edits';
import {
  type BootloaderCandidate,
  type BootloaderConnection,
  endWaiting,
  FIRMWARE_UPGRADE_INITIAL_STEP,
  type FirmwareUpgradeStep,
  keyboardToUpgrade,
  listBootloaderCandidates,
  ToldError,
  untilReplugged,
  upgradeFirmware,
  type UpgradeTarget,
  useFirmwareUpgradeSession,
} from '@/store/firmware';
import { messageOf } from '@shared/messageOf';

const shownFirst = {
  step: FIRMWARE_UPGRADE_INITIAL_STEP as FirmwareUpgradeStep,
  candidates: [] as readonly BootloaderCandidate[],
  selectedKey: '',
  isConnecting: false,
  isRefreshing: false,
};

/** One opening of the overlay. */
class Run {
  isAlive = true;
  target?: UpgradeTarget;
  /**
   * Set only while the upgrade waits for a pick; `onContinue` takes its presence as the sign that
   * a pick is wanted.
   */
  answerPick?: (pick: BootloaderConnection | 'abort') => void;

  readonly waitForBootloaderPick = async () => {
    const pick = await new Promise<BootloaderConnection | 'abort'>((resolve) => {
      this.answerPick = resolve;
    });
    this.answerPick = undefined;
    return pick;
  };

  end() {
    this.isAlive = false;
    // Without this the upgrade would wait forever on a pick that nobody can make any more.
    // `isAlive` is already false here, so whatever follows from the abort changes nothing on the
    // screen.
    this.answerPick?.('abort');
  }
}

function showFailure(error: unknown, otherwise: TextKey, leftWithout?: UpgradeTarget) {
  const options = leftWithout && untilReplugged(leftWithout);
  // A `Refusal` brings its own text and values, so neither the fallback text nor a reason is
  // added.
  if (error instanceof Refusal) return appToast.error(error.text, error.values, options);
  const advice = leftWithout && translate('keyboardDriver.setting.firmware.infoTexts.replug');
  // A `ToldError` is shown by its own message, with its cause as the reason; for anything else
  // `otherwise` is the text and the error itself the reason. The pattern below is greedy and cuts
  // through the last "Error: ", so "Error: x: Error: busy" leaves "busy".
  const [text, cause] = error instanceof ToldError ? [error.message, error.cause] : [translate(otherwise), error];
  // Those of the host begin with the name of its channel, which tells the user nothing.
  const reason = cause && messageOf(cause).replace(/^.*Error: /, '');
  appToast.raw('error', text, { ...options, description: [advice, reason].filter(Boolean).join(' · ') });
}

/** Runs the upgrade while the overlay is shown, and lends it the picker. */
export function useFirmwareUpgrade() {
  const [shown, setShown] = useState(shownFirst);
  const current = useRef<Run>(undefined);
  const change = (part: Partial<typeof shownFirst>) => setShown((last) => ({ ...last, ...part }));

  useEffect(() => {
    const run = (current.current = new Run());
    // The guard belongs to this run, so a late step of an ended one can't overwrite the state of
    // its successor.
    void start(run, (part) => run.isAlive && change(part));
    return () => run.end();
  }, []);

  const selectedKey = shown.selectedKey;

  const onContinue = async () => {
    const run = current.current;
    if (!run?.answerPick) return;
    const candidate = shown.candidates.find(({ key }) => key === selectedKey);
    if (!candidate) return appToast.error('toast.selectBootloaderDevice');
    change({ isConnecting: true });
    try {
      const connection = await candidate.open();
      // Opening takes time, and the overlay may have closed meanwhile. The wait has then been
      // answered with 'abort' and `answerPick` cleared, so nobody would take over this connection
      // and it is closed here.
      if (run.answerPick) run.answerPick(connection);
      else await deviceManager.disconnectDevice(connection.id);
    } catch (error) {
      if (run.isAlive) showFailure(error, 'toast.connectBootloaderFailed');
    }
    change({ isConnecting: false });
  };

  const onRefresh = async () => {
    const run = current.current;
    if (!run?.target) return appToast.error('toast.deviceNotConnected');
    change({ isRefreshing: true });
    try {
      const candidates = await listBootloaderCandidates(run.target.vendorId, run.target.productId);
      if (!run.isAlive) return;
      if (candidates.length === 0) {
        appToast.error('toast.bootloaderNotFound', undefined, untilReplugged(run.target));
        // Plugged in again, it brings the overlay back.
        return useFirmwareUpgradeSession.getState().resetUpgradeUi();
      }
      // A choice that is still listed stays; otherwise the first candidate is taken. With "b"
      // selected, a new list of a and c selects "a".
      const isListed = (key: string) => candidates.some((candidate) => candidate.key === key);
      setShown((last) => ({
        ...last,
        candidates,
        selectedKey: isListed(last.selectedKey) ? last.selectedKey : (candidates[0]?.key ?? ''),
      }));
    } catch (error) {
      if (run.isAlive) showFailure(error, 'toast.refreshFailed');
    }
    change({ isRefreshing: false });
  };

  return { ...shown, onContinue, onRefresh, onSelectedKeyChange: (key: string) => change({ selectedKey: key }) };
}

async function start(run: Run, change: (part: Partial<typeof shownFirst>) => void) {
  const { resetUpgradeUi } = useFirmwareUpgradeSession.getState();
  const keyboard = keyboardToUpgrade();
  // A string is the text key of an error: it is shown and the overlay reset, before the run has a
  // target.
  if (typeof keyboard === 'string') {
    appToast.error(keyboard);
    return resetUpgradeUi();
  }
  run.target = keyboard.target;
  endWaiting(run.target.productId);
  try {
    await upgradeFirmware(keyboard, {
      go: (step) => change({ step }),
      waitForBootloaderPick: run.waitForBootloaderPick,
      refreshBootloaderList: listBootloaderCandidates,
      setBootCandidates: (candidates) => change({ candidates }),
      setSelectedKey: (selectedKey) => change({ selectedKey }),
    }, () => run.isAlive);
  } catch (error) {
    // After unmounting, an error is no news to the user, and a reset could disturb an overlay
    // opened since.
    if (!run.isAlive) return;
    console.error('[Firmware] the upgrade failed:', error);
    // Nothing works on a keyboard that was left without its firmware, until it is plugged in again.
    const { firmwareUploading } = useFirmwareUpgradeSession.getState();
    showFailure(error, 'toast.firmwareUpgradeFailed', firmwareUploading ? run.target : undefined);
    resetUpgradeUi();
  }
}
