import { CircleCheck, Info, OctagonX, TriangleAlert } from 'lucide-react';
import { Toaster as Sonner } from 'sonner';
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
  classNames: { toast: 'toast', actionButton: 'btn sm', cancelButton: 'btn sm ghost' },
};

/** Where all toasts appear. The root places it once; `name` is the region's accessible name. */
export const Toaster = ({ name }: { name: string }) => (
  <Sonner
    position="top-center"
    offset={8}
    mobileOffset={8}
    gap={8}
    visibleToasts={3}
    expand
    icons={icons}
    toastOptions={toastOptions}
    containerAriaLabel={name}
  />
);
