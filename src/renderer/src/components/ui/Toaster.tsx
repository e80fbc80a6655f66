import { CircleCheck, Info, OctagonX, TriangleAlert } from 'lucide-react';
import type { CSSProperties } from 'react';
import { Toaster as Sonner } from 'sonner';
import { useMedia } from '@/hooks/useMedia';
import { Spinner } from './Spinner';

const icons = {
  success: <CircleCheck />,
  info: <Info />,
  warning: <TriangleAlert />,
  error: <OctagonX />,
  loading: <Spinner />,
};

const toastOptions = {
  unstyled: true,
  classNames: { toast: 'ui-toast', actionButton: 'ui-button sm', cancelButton: 'ui-button sm ghost' },
};

const width = { '--width': 'min(41rem, 100vw - 2rem)' } as CSSProperties;

/** So many fit above a keyboard. In a narrow window buttons stand there too. */
const MOST = 2;

/** Where all toasts appear. The root places it once; `name` is the region's accessible name. */
export function Toaster({ name }: { name: string }) {
  const isNarrow = useMedia('(width < 1532px)');
  return (
    <Sonner
      className="ui-toaster"
      position="top-center"
      offset={isNarrow ? 4 : 8}
      mobileOffset={4}
      gap={8}
      visibleToasts={isNarrow ? 1 : MOST}
      expand
      style={width}
      icons={icons}
      toastOptions={toastOptions}
      customAriaLabel={name}
      hotkey={[]}
    />
  );
}
