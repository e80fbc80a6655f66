/*
 * Draws the title bar of the preview: the keyboards, the download, the sound button and the menu.
 * What happens on a click is mostly decided by the callbacks and models passed in. Only the sound
 * button reads the preview's store, so changes there redraw that button and not the whole header.
 */
import { AudioLines, Download, EllipsisVertical } from 'lucide-react';
import { useStore } from 'zustand';
import { ConnectDeviceButton } from '@/components/devices';
import { Button, IconButton, Menu, MenuItem } from '@/components/ui';
import type { PreviewConnections } from '../devices/PreviewConnections';
import type { MaterialPreviewModel, PreviewState } from '../engine';
import { needsAudio } from '../engine/needsAudio';
import { texts } from '../texts';
import { DeviceSelector } from './DeviceSelector';

interface PreviewHeaderProps {
  title: string;
  preview: MaterialPreviewModel;
  connections: PreviewConnections;
  /** Only for what is not the user's own yet. */
  onDownload?: () => void;
  isDownloading: boolean;
  onClearHistory: () => void;
}

/**
 * Toggling goes before active: with both flags true the answer is 'toggling', which disables the
 * button until the change is over. The answer also serves as the key into `texts.audio`, so each
 * of the three needs a text there.
 */
const stateOf = ({ isAudioToggling, isAudioActive }: PreviewState) =>
  isAudioToggling ? 'toggling' : isAudioActive ? 'on' : 'off';

function AudioButton({ preview }: Pick<PreviewHeaderProps, 'preview'>) {
  // Both selectors return plain values, so the button is drawn again only when one of these two
  // answers changes, not on every change of the store.
  const isNeeded = useStore(preview.store, needsAudio);
  const audio = useStore(preview.store, stateOf);
  // What is recorded can be ended, whoever began it.
  if (!isNeeded && audio === 'off') return null;
  return (
    <Button
      look={audio === 'on' ? 'primary' : 'card'}
      disabled={audio === 'toggling'}
      onClick={() => void preview.captures.toggleAudioCapture()}
    >
      <AudioLines size={16} />
      {texts.audio[audio]}
    </Button>
  );
}

export const PreviewHeader = (
  { title, preview, connections, onDownload, isDownloading, onClearHistory }: PreviewHeaderProps,
) => (
  <header>
    <h1>{title}</h1>
    <DeviceSelector connections={connections} />
    <ConnectDeviceButton variant="ghost" className="max-w-max" />
    {onDownload && (
      <Button busy={isDownloading} onClick={onDownload}>
        {!isDownloading && <Download size={16} />}
        {texts.download}
      </Button>
    )}
    <AudioButton preview={preview} />
    <Menu
      align="end"
      trigger={
        <IconButton look="ghost" name={texts.more}>
          <EllipsisVertical size={16} />
        </IconButton>
      }
    >
      <MenuItem destructive onSelect={onClearHistory}>{texts.clearHistory}</MenuItem>
    </Menu>
  </header>
);
