import { type ComponentType, lazy, Suspense } from 'react';
import type { PixelBlastProps } from './PixelBlast';

const load = (): Promise<{ default: ComponentType<PixelBlastProps> }> => import('./PixelBlast');

/** An error screen asks for it too, perhaps because modules cannot be loaded: then there is no decoration. */
const LazyPixelBlast = lazy(() => load().catch(() => ({ default: () => null })));

/** The field of pixels once its module has loaded; nothing is missing until then. */
export const DeferredPixelBlast = (props: PixelBlastProps) => (
  <Suspense>
    <LazyPixelBlast {...props} />
  </Suspense>
);
