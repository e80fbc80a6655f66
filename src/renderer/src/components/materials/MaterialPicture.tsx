import { Layers, Music } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Material } from '@/apis/service';
import { cn } from '@/components/ui';
import { PresetType } from '@/data/presets';
import type { CodePreset } from '@/store/presets';
import { familyOf, isPreset } from './family';
import './materialPicture.css';

interface MaterialPictureProps {
  data: Material | CodePreset;
  className?: string;
  /** Lies over the picture. */
  children?: ReactNode;
}

function Icon({ data }: { data: Material | CodePreset }) {
  if (isPreset(data) && data.icon) return data.icon;
  return data.category === PresetType.spectrum.value ? <Music /> : <Layers />;
}

/** The picture that its owner gave it, or else its icon on a small keyboard in the colours of its family. */
export const MaterialPicture = ({ data, className, children }: MaterialPictureProps) => (
  <span className={cn('material-picture', `is-${familyOf(data).colour}`, className)}>
    {data.backGround ? <img src={data.backGround} alt="" loading="lazy" draggable={false} /> : (
      <>
        <i className="keys" />
        <span className="icon"><Icon data={data} /></span>
      </>
    )}
    {children}
  </span>
);
