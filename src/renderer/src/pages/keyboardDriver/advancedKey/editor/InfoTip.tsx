import { Info } from 'lucide-react';
import { IconButton } from '@/components/ui';
import './infoTip.css';

/** Says more about what it stands beside. */
export const InfoTip = ({ name, tip }: { name: string; tip: string }) => (
  <IconButton look="ghost" size="sm" className="info-tip" name={name} tip={tip}>
    <Info size={14} />
  </IconButton>
);
