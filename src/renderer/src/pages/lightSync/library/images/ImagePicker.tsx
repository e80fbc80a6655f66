import { type ReactNode, useRef } from 'react';
import { cn } from '@/components/ui';
import { IMAGE_UPLOAD_ACCEPT, validateImageUploadFile } from '@/lib/imageUpload';
import { appToast } from '@/locales/appToast';
import { texts } from '../texts';
import './imagePicker.css';

interface ImagePickerProps {
  /** Address of the picture that is chosen; empty for none. */
  image: string;
  alt: string;
  /** Accessible name of the button. */
  name: string;
  /** Gets only files that may be uploaded. */
  onPick: (file: File) => void;
  disabled?: boolean;
  className?: string;
  /** Stands there while no picture does. */
  children: ReactNode;
}

/** Shows a picture and opens the chooser of files. It uploads nothing. */
export function ImagePicker({ image, alt, name, onPick, disabled, className, children }: ImagePickerProps) {
  const chooser = useRef<HTMLInputElement>(null);
  const pick = (input: HTMLInputElement) => {
    const file = input.files?.[0];
    // The same file can be chosen again.
    input.value = '';
    if (!file) return;
    const check = validateImageUploadFile(file);
    if (check.ok) onPick(file);
    else appToast.raw('error', check.message);
  };
  return (
    <>
      <button
        type="button"
        aria-label={name}
        disabled={disabled}
        className={cn('image-picker', image && 'is-full', className)}
        onClick={() => chooser.current?.click()}
      >
        {image
          ? (
            <>
              <img src={image} alt={alt} draggable={false} />
              <span>{texts.background.change}</span>
            </>
          )
          : children}
      </button>
      <input
        ref={chooser}
        type="file"
        name="file"
        accept={IMAGE_UPLOAD_ACCEPT}
        hidden
        disabled={disabled}
        onChange={({ target }) => pick(target)}
      />
    </>
  );
}
