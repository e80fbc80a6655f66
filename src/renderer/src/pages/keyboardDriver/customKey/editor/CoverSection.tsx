/*
 * Lets the user set, replace or remove the picture of a custom key. A file comes in by the hidden
 * input or by a drop and is compressed first; an icon comes from the chosen program. Whichever way
 * is taken, the new picture and its mode reach the draft together through the function that
 * choose() returns. Slow work runs inside read, which is given the texts for a failure.
 */
import { CloudUpload } from 'lucide-react';
import { type DragEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import { Refusal } from '@/store/edits';
import { Cover } from '../Cover';
import type { ChosenApp, Draft, Read } from './draft';
import { compressImageDataURL, readFileAsDataURL } from './pictures';
import { Section } from './Section';
import { useLastChoice } from './useLastChoice';

/**
 * Five mebibytes, held against the file as it was picked, before it is compressed.
 */
const MAX_FILE_BYTES = 5 * 1024 * 1024;

/**
 * An icon the program already brought along is used as it is. Otherwise the bridge is asked, with
 * the shortcut if there is one and the program itself if that is missing or empty. Without a
 * bridge the result is undefined.
 */
async function iconOf({ icon, shortcutPath, targetPath }: ChosenApp): Promise<string | null | undefined> {
  return icon ?? (await window.appsBridge?.getIcon(shortcutPath || targetPath))?.icon;
}

interface DropZoneProps {
  draft: Draft;
  onFile: (file: File) => void;
}

function DropZone({ draft: { name, coverImage, coverMode }, onFile }: DropZoneProps) {
  const { t } = useTranslation();
  const [dragOver, setDragOver] = useState(false);
  const files = useRef<HTMLInputElement>(null);

  const choose = (input: HTMLInputElement) => {
    const [file] = input.files ?? [];
    // Emptied so that picking the same file again still fires a change. The file has to be taken
    // out before this.
    input.value = '';
    if (file) onFile(file);
  };
  const hover = (event: DragEvent) => {
    // The browser allows a drop only where these drag events are cancelled.
    event.preventDefault();
    event.dataTransfer.dropEffect = 'copy';
    setDragOver(true);
  };
  // Crossing onto a child of the zone fires this event too, but then the related target lies
  // inside and the mark stays. A null target counts as outside.
  const leave = ({ currentTarget, relatedTarget }: DragEvent) =>
    setDragOver(currentTarget.contains(relatedTarget as Node | null));
  const drop = (event: DragEvent) => {
    event.preventDefault();
    setDragOver(false);
    const [file] = event.dataTransfer.files;
    // The accept of the input does not hold for drops, so the type is tested here. Of several
    // files only the first is looked at.
    if (file?.type.startsWith('image/')) onFile(file);
  };
  return (
    <>
      <input ref={files} type="file" accept="image/*" hidden onChange={({ target }) => choose(target)} />
      <button
        type="button"
        className="drop-zone"
        data-over={dragOver || undefined}
        aria-label={t('keyboardDriver.customKey.drawer.cover.uploadAriaLabel')}
        onClick={() => files.current?.click()}
        onDragEnter={hover}
        onDragOver={hover}
        onDragLeave={leave}
        onDrop={drop}
      >
        <span className="preview">
          <Cover name={name} image={coverImage} mode={coverMode} alt="cover preview" />
        </span>
        <span>
          <b>
            <CloudUpload />
            {t(`keyboardDriver.customKey.drawer.cover.${dragOver ? 'dragRelease' : coverImage ? 'replace' : 'upload'}`)}
          </b>
          <small className="ui-help">{t('keyboardDriver.customKey.drawer.cover.uploadHint')}</small>
        </span>
      </button>
    </>
  );
}

interface CoverSectionProps {
  draft: Draft;
  onChange: (part: Partial<Draft>) => void;
  read: Read;
}

/** The picture of the key: a file of the user's, or the program's icon. */
export function CoverSection({ draft, onChange, read }: CoverSectionProps) {
  const { t } = useTranslation();
  // A program in the draft counts only as long as the key is of type app.
  const app = draft.type === 'app' ? draft.app : undefined;

  const choose = useLastChoice(onChange);

  const takeFile = async (file: File) => {
    // Comes before choose(), so that a file which is too large does not count as a choice.
    if (file.size > MAX_FILE_BYTES) return appToast.error('toast.imageTooLarge');
    const show = choose();
    // Reading and compressing both happen inside this promise, so a failure of either one reaches
    // read.
    const take = async () =>
      show({ coverImage: await compressImageDataURL(await readFileAsDataURL(file)), coverMode: 'cover' });
    await read(take(), { log: '[customKey] 处理图片失败:', failure: 'toast.imageProcessFailed' });
  };
  const takeIcon = async (chosen: ChosenApp) => {
    const show = choose();
    // A lookup that fails is treated like one that finds nothing.
    const icon = await iconOf(chosen).catch(() => null);
    // The draft changes only when there is an icon. With a bridge, a missing one is refused with a
    // message; without a bridge the cover silently stays as it was.
    if (icon) show({ coverImage: icon, coverMode: 'icon' });
    else if (window.appsBridge) throw new Refusal('toast.appIconFailed');
  };
  return (
    <Section
      title={t('keyboardDriver.customKey.drawer.cover.section')}
      hint={t('keyboardDriver.customKey.drawer.cover.hint')}
    >
      <DropZone draft={draft} onFile={takeFile} />
      {(draft.coverImage || app) && (
        <div className="flex flex-wrap gap-2">
          {app && (
            <Button size="sm" onClick={() => read(takeIcon(app), { log: '[customKey] 获取图标失败:' })}>
              {t('keyboardDriver.customKey.drawer.cover.useAppIcon')}
            </Button>
          )}
          {draft.coverImage && (
            <Button size="sm" look="remove" onClick={() => choose()({ coverImage: undefined, coverMode: undefined })}>
              {t('keyboardDriver.customKey.drawer.cover.remove')}
            </Button>
          )}
        </div>
      )}
    </Section>
  );
}
