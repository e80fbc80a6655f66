/*
 * Runs the keeper of the custom keys in a worker and posts its messages back.
 */
import { serve } from '@/workers/scope';
import { type Asked, keepCustomKeys, type Told } from './keeper';

serve<Asked, Told>((post) => keepCustomKeys((message) => post(message)));
