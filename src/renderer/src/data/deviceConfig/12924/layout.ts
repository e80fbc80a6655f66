/*
 * Fits WakeUp and App into the two variable bottom-row places of the tenkeyless board.
 */
import { tenkeylessLayout } from '../tenkeyless';

export const keyboardLayout_12924 = tenkeylessLayout('WakeUp', 'App');
