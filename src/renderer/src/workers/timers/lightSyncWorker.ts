/*
 * Runs the named timers in this worker, driven by the page.
 */
import { serve } from '../scope';
import { createNamedTimers } from './namedTimers';

serve(createNamedTimers);
