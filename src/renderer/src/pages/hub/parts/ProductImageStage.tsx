import type { ReactNode } from 'react';

/** Softly lit ground for a photograph. */
export const ProductImageStage = ({ children }: { children: ReactNode }) => (
  <div className="product-stage">{children}</div>
);
