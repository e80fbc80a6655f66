/*
 * Starts the music worker by handing its factory to `serve`.
 */
import { serve } from '../scope';
import { createMusicWorker } from './createMusicWorker';

serve(createMusicWorker);
