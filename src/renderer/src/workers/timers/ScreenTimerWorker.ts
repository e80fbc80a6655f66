/*
 * Runs one frame timer in this worker, driven by the page.
 */
import { serve } from '../scope';
import { createFrameTimer } from './frameTimer';

serve(createFrameTimer);
