import { Info } from 'lucide-react';
import { Tooltip } from '@/components/ui';

/** Explains what stands beside it. */
export const InfoMark = ({ text }: { text: string }) => (
  <Tooltip tip={text} side="bottom">
    <span role="img" aria-label={text} tabIndex={0} className="grid text-faint-foreground">
      <Info size={14} />
    </span>
  </Tooltip>
);
