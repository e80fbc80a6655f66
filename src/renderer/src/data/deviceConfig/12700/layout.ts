/*
 * Builds the layout with the shared tenkeyless function and this board's two key names.
 */
import { tenkeylessLayout } from '../tenkeyless';

export const keyboardLayout_12700 = tenkeylessLayout('MetaRight', 'WakeUp');
