/*
 * Shows a picture by name, with an optional second one for a dark system, and replaces both with a
 * drawn keyboard when loading fails. The failed flag drives this: onError sets it, and the next
 * render drops both addresses.
 */
import { useState } from 'react';
import type { PictureName } from '@/data/pictureNames';
import { pictureUrl } from '@/data/pictures';

const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 48" width="48" height="48" fill="none"
  stroke="#888" stroke-width="2" stroke-linecap="round"><rect x="5" y="13" width="38" height="22" rx="4"/>
  <path d="M12 20h.01M18 20h.01M24 20h.01M30 20h.01M36 20h.01M12 25h.01M18 25h.01M24 25h.01M30 25h.01M36 25h.01M17 30h14"/>
  </svg>`;

/** Stands for a picture that cannot be loaded. */
export const IMAGE_ERROR_FALLBACK = `data:image/svg+xml,${encodeURIComponent(drawing)}`;

interface PictureProps {
  light: PictureName;
  dark?: PictureName;
  label: string;
  className: string;
}

/** Follows the colour scheme of the system, not that of the program. */
export function Picture({ light, dark, label, className }: PictureProps) {
  // Nothing sets this back to false. A caller that changes the picture must mount a new Picture,
  // for instance through its key, to have loading tried again.
  const [failed, setFailed] = useState(false);
  const source = failed ? undefined : pictureUrl(light);
  // The dark source has to go after a failure too, since the browser prefers a matching source
  // element to the fallback in img.
  const darkSource = failed || !dark ? undefined : pictureUrl(dark);
  return (
    <picture className={source ? className : 'picture-missing'}>
      {darkSource && <source media="(prefers-color-scheme: dark)" srcSet={darkSource} />}
      <img
        src={source ?? IMAGE_ERROR_FALLBACK}
        alt={label}
        loading="lazy"
        draggable={false}
        onError={() => setFailed(true)}
      />
    </picture>
  );
}
