/*
 * Draws the bar with the settings button and, inside the host, the buttons that minimize, maximize
 * and close. Minimize and maximize go straight to `windowBridge`. Close only opens the question in
 * `useCloseQuestion`, and the `CloseDialog` mounted beside the buttons carries out the answer.
 */
import { Copy, Minus, Settings, Square, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import { cn, Tooltip } from '@/components/ui';
import { isHostEnvironment } from '@/lib/environment';
import { useFirmwareUpgradeSession } from '@/store/firmware';
import { CloseDialog } from './CloseDialog';
import { useCloseQuestion } from './closeQuestion';
import { useMaximized } from './useMaximized';
import './titleBar.css';

/** Moves the window and carries its buttons: the system draws no bar of its own. */
export function TitleBar() {
  // True only while the upload overlay is shown and a firmware URL is set. The settings button
  // then goes away, so nobody navigates off from here, but the window buttons stay.
  const isAlone = useFirmwareUpgradeSession((state) => state.showUploadOverlay && state.firmwareUrl !== '');
  return (
    <header className={cn('title-bar', isAlone && 'is-alone')}>
      <WindowControls isAlone={isAlone} />
    </header>
  );
}

function WindowControls({ isAlone }: { isAlone: boolean }) {
  const { t } = useTranslation();
  // Compared in the settings button: a press while already on `/settings` does nothing instead of
  // navigating there again.
  const { pathname } = useLocation();
  const navigate = useNavigate();
  // Picks both the name and the icon of the middle button, so the two have to change together.
  const isMaximized = useMaximized();

  return (
    <div className="window-controls">
      {!isAlone && (
        <BarButton name={t('titleBar.settings')} onClick={() => pathname === '/settings' || navigate('/settings')}>
          <Settings size={14} />
        </BarButton>
      )}
      {isHostEnvironment() && (
        <>
          <BarButton name={t('titleBar.minimizeToTrayAction')} onClick={() => window.windowBridge?.minimize()}>
            <Minus size={14} />
          </BarButton>
          <BarButton
            name={t(isMaximized ? 'titleBar.restore' : 'titleBar.maximize')}
            onClick={() => window.windowBridge?.maximize()}
          >
            {isMaximized ? <Copy size={14} className="-scale-x-100" /> : <Square size={14} />}
          </BarButton>
          <BarButton name={t('titleBar.close')} onClick={() => useCloseQuestion.setState({ isOpen: true })}>
            <X size={14} />
          </BarButton>
          <CloseDialog />
        </>
      )}
    </div>
  );
}

/**
 * The icons carry no text, so `name` serves as both the tooltip and the label for screen readers.
 */
const BarButton = ({ name, onClick, children }: { name: string; onClick: () => void; children: ReactNode }) => (
  <Tooltip tip={name} side="bottom">
    <button type="button" aria-label={name} onClick={onClick}>
      {children}
    </button>
  </Tooltip>
);
