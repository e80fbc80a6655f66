import type { ComponentProps } from 'react';
import { cn } from '@/components/ui';
import type { CustomKeyItem } from '@/store/customKeys';
import './cover.css';

interface CoverProps extends Pick<ComponentProps<'img'>, 'alt' | 'onLoad'> {
  name: string;
  image?: string;
  mode?: CustomKeyItem['coverMode'];
}

/** The face of a custom key: its picture, else the first letter of its name. */
export const Cover = ({ name, image, mode, alt = '', onLoad }: CoverProps) => (
  <span className={cn('custom-key-cover', mode === 'icon' && 'is-icon')}>
    {image
      ? <img src={image} alt={alt} loading="lazy" decoding="async" draggable={false} onLoad={onLoad} />
      : [...name.trim()][0]?.toUpperCase() ?? '#'}
  </span>
);
