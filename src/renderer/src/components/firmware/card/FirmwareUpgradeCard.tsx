/*
 * Shows the installed firmware, what the session knows about an offer, and one button that fits
 * the situation. `useFirmwareState` reduces the session and the bootloader check to a single
 * state, which selects the texts and decides whether the button can be used.
 */
import { useTranslation } from 'react-i18next';
import { getZentioBaseUrl } from '@/apis/service/addresses';
import { Badge, Button, Panel } from '@/components/ui';
import { isVersionGreater } from '@/lib/isVersionGreater';
import type { TextKey } from '@/locales';
import { useFirmwareUpgradeSession } from '@/store/firmware';
import { useConnectedBootloader } from '../useConnectedBootloader';
import { FirmwareHistoryDialog } from './FirmwareHistoryDialog';
import './card.css';

type State = 'wired-only' | 'unfinished' | 'fetching' | 'newer' | 'latest';

const texts: Record<State, { button: TextKey; info: TextKey }> = {
  'wired-only': {
    button: 'keyboardDriver.setting.firmware.switchToWired',
    info: 'keyboardDriver.setting.firmware.infoTexts.wirelessBlocked',
  },
  unfinished: {
    button: 'keyboardDriver.setting.firmware.continueUpgrade',
    info: 'keyboardDriver.setting.firmware.infoTexts.bootloaderResume',
  },
  fetching: {
    button: 'keyboardDriver.setting.firmware.upToDate',
    info: 'keyboardDriver.setting.firmware.infoTexts.bootloaderFetching',
  },
  newer: {
    button: 'keyboardDriver.setting.firmware.upgradeNow',
    info: 'keyboardDriver.setting.firmware.infoTexts.newVersion',
  },
  latest: {
    button: 'keyboardDriver.setting.firmware.upToDate',
    info: 'keyboardDriver.setting.firmware.infoTexts.latest',
  },
};

function useFirmwareState() {
  const { firmwareVersion, firmwareUrl, newVersion, upgradeRequiresWired } = useFirmwareUpgradeSession();
  const isInBootloader = useConnectedBootloader();
  // Without an image URL nothing counts as newer. In the bootloader an image is enough, whatever
  // the versions say; otherwise the versions are compared, a missing one as '0'.
  const isNewer = firmwareUrl !== '' && (isInBootloader || isVersionGreater(newVersion, firmwareVersion || '0'));
  const other = isNewer ? 'newer' : 'latest';
  // The order matters: the need for a cable outranks the rest, then comes the bootloader. A
  // keyboard in its bootloader is 'fetching' while the URL is empty and 'unfinished' as soon as
  // there is one.
  const state: State = upgradeRequiresWired
    ? 'wired-only'
    : isInBootloader
    ? (isNewer ? 'unfinished' : 'fetching')
    : other;
  // `isNewer` is returned as well because 'wired-only' hides it: the release notes can then be
  // shown although the button is disabled.
  return { state, isNewer };
}

interface FirmwareUpgradeCardProps {
  /** Id of the title, so that the page can lead to it. */
  titleId: string;
}

/** The firmware of the connected keyboard and, once that is known, what is offered for it and the one thing to do. */
export function FirmwareUpgradeCard({ titleId }: FirmwareUpgradeCardProps) {
  const { t } = useTranslation();
  // Until `isAnswered` is set the button is left out, and so is the help text except when
  // 'fetching'. Otherwise the card would claim 'latest' before anything is known.
  const { firmwareVersion, newVersion, explainText, isAnswered, setAsking, requestStartUpgrade } =
    useFirmwareUpgradeSession();
  const { state, isNewer } = useFirmwareState();
  // Of these two, 'newer' opens the question first, while 'unfinished' goes straight to
  // `requestStartUpgrade`.
  const canStart = state === 'newer' || state === 'unfinished';
  const { button, info } = texts[state];

  return (
    <Panel className="firmware-card">
      <section aria-labelledby={titleId}>
        <div className="what">
          <h2 id={titleId}>{t('keyboardDriver.setting.firmware.title')}</h2>
          <p>
            {t('keyboardDriver.setting.firmware.currentVersion')} <b>V{firmwareVersion || '—'}</b>
          </p>
          {(isAnswered || state === 'fetching') && <p className="ui-help">{t(info)}</p>}
          {isNewer && explainText && (
            <div className="notes">
              <h3>{t('keyboardDriver.setting.firmware.updateNotes')}</h3>
              <p>{explainText}</p>
            </div>
          )}
        </div>
        <div className="acts">
          {isAnswered && (
            <Button
              look={canStart ? 'primary' : 'card'}
              disabled={!canStart}
              onClick={() => (state === 'newer' ? setAsking(true) : requestStartUpgrade())}
            >
              {t(button)}
              {canStart && newVersion && <Badge>V{newVersion}</Badge>}
            </Button>
          )}
          {getZentioBaseUrl() && <FirmwareHistoryDialog />}
        </div>
      </section>
    </Panel>
  );
}
