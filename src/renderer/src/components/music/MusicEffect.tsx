/*
 * Switches the music mode on and off and asks the user when a start needs a decision. The store's
 * `openMusicService` drives the switch, the badge and the settings, while local state holds only
 * the open question. Switching on goes through `handleCheckedChange`, which either calls `start`
 * or first asks about a running preview. Both dialogs lead back to `start`, so a capture that
 * failed can be tried again.
 */
import { Music } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { NoSoundError } from '@/apis/capture';
import { Badge, ConfirmDialog, Switch } from '@/components/ui';
import { isHostEnvironment } from '@/lib/environment';
import { useActiveDeviceStore, usePreviewDeviceStore } from '@/store/activeDevice';
import { lightUsers, useLightStore } from '@/store/device';
import './music.css';
import { MusicSettings } from './MusicSettings';
import { releaseEngine, startCapture, stopCapture } from './musicService';
import { useShowsNoMusic } from './useMusicKeys';

/**
 * Which dialog is open: `preview` before a start that would pause a preview, `sound` after a start
 * that failed for lack of sound.
 */
type Question = 'preview' | 'sound';

/** Whoever refused the capture knows why there is no music. */
const isAboutSound = (error: unknown) =>
  error instanceof NoSoundError || (error instanceof DOMException && error.name !== 'NotAllowedError');

/** The music mode of the connected keyboard. It plays on when this view is gone, until somebody ends it. */
export function MusicEffect() {
  const { t } = useTranslation();
  const isOpen = useLightStore((state) => state.openMusicService);
  const showsNone = useShowsNoMusic();
  const [question, setQuestion] = useState<Question | null>(null);
  const title = t('keyboardDriver.lightEffect.music.title');
  const close = () => setQuestion(null);
  // Whoever else ended the mode knows nothing of what the host keeps for it.
  useEffect(() => {
    // Also runs on mounting while the mode is off. There is no cleanup, so unmounting leaves a
    // running mode alone.
    if (!isOpen) releaseEngine();
  }, [isOpen]);

  const start = async () => {
    // Closing comes first, so that a failure further down can open the `sound` question again.
    close();
    const id = useActiveDeviceStore.getState().connectedDeviceId;
    // The preview is paused before the capture starts, and only on the connected device. It is
    // left alone when this keyboard shows no music.
    if (id && !showsNone) usePreviewDeviceStore.getState().pausePreviewOn(id);
    try {
      await startCapture();
    } catch (error) {
      console.error('[Music] 启动失败:', error);
      // A refusal by the user (`NotAllowedError`) is only logged, as is any error that is neither
      // a `DOMException` nor a `NoSoundError`.
      if (isAboutSound(error)) setQuestion('sound');
    }
  };
  const handleCheckedChange = (on: boolean) => {
    if (!on) return stopCapture();
    // Without a preview to interrupt there is nothing to ask. Otherwise nothing starts until the
    // dialog is confirmed, and cancelling leaves the preview running.
    if (showsNone || !lightUsers().preview) return start();
    setQuestion('preview');
  };

  return (
    <div className="music-effect">
      <header>
        <Music />
        <h2>{title}</h2>
        <Badge tone={isOpen ? 'success' : undefined}>
          {t(`keyboardDriver.lightEffect.music.${isOpen ? 'statusRunning' : 'statusStopped'}`)}
        </Badge>
        <Switch name={title} checked={isOpen} onCheckedChange={handleCheckedChange} />
      </header>
      {showsNone && <p className="hint">{t('keyboardDriver.lightEffect.music.notOnThisKeyboard')}</p>}
      {isOpen && <MusicSettings />}
      {!isOpen && !isHostEnvironment() && (
        <p className="hint">
          <Music />
          {t('keyboardDriver.lightEffect.music.browserShareHint')}
        </p>
      )}
      <ConfirmDialog
        open={question === 'preview'}
        onOpenChange={close}
        title={t('keyboardDriver.lightEffect.music.previewConflict.title')}
        about={t('keyboardDriver.lightEffect.music.previewConflict.description')}
        cancel={t('keyboardDriver.lightEffect.music.previewConflict.cancel')}
        act={t('keyboardDriver.lightEffect.music.previewConflict.confirm')}
        onAct={() => void start()}
      />
      <ConfirmDialog
        open={question === 'sound'}
        onOpenChange={close}
        title={title}
        about={t('keyboardDriver.lightEffect.music.shareAudioAlert')}
        cancel={t('common.cancel')}
        act={t('common.retry')}
        onAct={() => void start()}
      />
    </div>
  );
}
