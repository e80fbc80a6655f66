import type { ProductItems } from '@/store/database';
import type { HongMacroItem } from '@shared/keyboard';

export interface HongMacrosRow extends ProductItems<HongMacroItem> {
  /** The keyboard that holds these macros; older lists only know the model. */
  scopeKey?: string;
}
