import { Layers, Music } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { cn } from '@/components/ui';
import { PresetType } from '@/data/presets';
import { getMaterialColor, isPreset, type LibraryItem, type MaterialColor } from './family';
import './materialPicture.css';

interface EffectPictureProps {
  color: MaterialColor;
  /** Address of a picture that its owner gave it. */
  image?: string;
  /** An emoji. */
  icon?: string;
  category?: number;
  className?: string;
  /** Lies over the picture. */
  children?: ReactNode;
}

/** The picture that its owner gave an effect, or else an icon on a small keyboard in the colours of its family. */
export function EffectPicture({ color, image, icon, category, className, children }: EffectPictureProps) {
  const [missing, setMissing] = useState('');
  return (
    <span className={cn('material-picture', `is-${color}`, className)}>
      {image && image !== missing
        ? (
          <img
            src={image}
            alt="background"
            loading="lazy"
            decoding="async"
            draggable={false}
            onError={() => setMissing(image)}
          />
        )
        : (
          <>
            <i className="keys" />
            <span className="icon">{icon || (category === PresetType.spectrum.value ? <Music /> : <Layers />)}</span>
          </>
        )}
      {children}
    </span>
  );
}

interface MaterialPictureProps {
  data: LibraryItem;
  className?: string;
  children?: ReactNode;
}

export const MaterialPicture = ({ data, ...props }: MaterialPictureProps) => (
  <EffectPicture
    color={getMaterialColor(data)}
    image={data.backGround}
    icon={isPreset(data) ? data.icon : undefined}
    category={data.category}
    {...props}
  />
);
