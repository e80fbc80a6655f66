/*
 * Puts the preview page together and links its parts through one preview model. That model goes to
 * the connections first, and `usePlaying` then gets their restart callback, so that new content
 * reaches the keyboards. The page itself holds only the list of running downloads, while the
 * helpers above it download a preset or clear the history and report the outcome as toasts.
 */
import { useState } from 'react';
import { type NavigateFunction, useNavigate } from 'react-router';
import { saving, ServiceError } from '@/apis/service';
import { InLanguage } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import { useUserImperativePresetsStore } from '@/store/presets';
import { devicePositionService, userPreferenceService } from '@/store/preview';
import { askToSignIn, useUserStore } from '@/store/user';
import { pause } from '@shared/promises';
import { usePreviewConnections } from './devices/usePreviewConnections';
import { MaterialDrawer } from './drawer/MaterialDrawer';
import { PreviewHeader } from './header/PreviewHeader';
import { ParamsPanel } from './ParamsPanel';
import { usePlaying } from './playing/usePlaying';
import './preview.css';
import { StageArea } from './StageArea';
import { texts } from './texts';
import { useMaterialPreview } from './useMaterialPreview';

/** How long after the click it begins, in ms. */
const DOWNLOAD_AFTER = 1000;

/**
 * Checks for a signed-in user before the preset id, so somebody who is signed out is asked to sign
 * in and sees no error. Failures are caught here, which lets the caller tidy up after either
 * outcome.
 */
async function download(presetId: string | undefined, navigate: NavigateFunction): Promise<void> {
  const userId = useUserStore.getState().userInfo.id;
  if (!userId) return askToSignIn(navigate);
  if (!presetId) return appToast.error('toast.presetIdNotFound');
  try {
    await useUserImperativePresetsStore.getState().downloadNetworkMaterial(presetId, userId);
    appToast.success('toast.downloadMaterialSuccess');
  } catch (error) {
    console.error('下载素材到我的素材失败', error);
    // Whatever the service said was shown already.
    if (error instanceof ServiceError) appToast.error('toast.downloadMaterialFailed');
  }
}

/**
 * The steps run one after the other: if clearing the last material fails, the device positions
 * stay as they are and only the failure is shown.
 */
async function clearHistory(): Promise<void> {
  try {
    await userPreferenceService.clearLastMaterial();
    await devicePositionService.clearAllDevicePositions();
    appToast.success('toast.historyCleared');
  } catch (error) {
    console.error('[Preview] 清除历史记录失败:', error);
    appToast.error('toast.clearHistoryFailed');
  }
}

/** A material plays, and the keyboards that lie on it show what is under their keys. Goes on behind other pages. */
export default function MaterialPreview() {
  const navigate = useNavigate();
  const [preview, surfaces] = useMaterialPreview();
  const connections = usePreviewConnections(preview);
  const { items, playing, playingScope, title, isLoading, switchTo, changeParams } = usePlaying(
    preview,
    connections.restartLightSyncLoopIfActive,
  );
  /** Of presets, whatever plays by now. */
  const [downloads, setDownloads] = useState<readonly unknown[]>([]);
  // A network item can be downloaded, but its parameters stay locked.
  const isLocked = playingScope === 'network';

  const downloadSoon = async () => {
    // Read at the click and not after the pause: whoever switches to another preset within that
    // second still gets the one that was clicked.
    const id = preview.store.getState().currentPreset?.id;
    setDownloads((others) => [...others, id]);
    await saving(() => pause(DOWNLOAD_AFTER).then(() => download(id, navigate)));
    // Takes out this id alone, so downloads of other presets that still run keep their busy state
    // when the user returns to them.
    setDownloads((all) => all.filter((other) => other !== id));
  };
  return (
    <InLanguage lang="zh-CN">
      <div className="material-preview">
        <PreviewHeader
          title={title || texts.preview}
          preview={preview}
          connections={connections}
          onDownload={isLocked ? () => void downloadSoon() : undefined}
          isDownloading={downloads.includes(playing?.id)}
          onClearHistory={() => void clearHistory()}
        />
        <StageArea preview={preview} connections={connections} isLoading={isLoading} {...surfaces} />
        <ParamsPanel preview={preview} isLocked={isLocked} onChange={changeParams} />
        <MaterialDrawer items={items} playing={playing} playingScope={playingScope} onItemClick={switchTo} />
      </div>
    </InLanguage>
  );
}
