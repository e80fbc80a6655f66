import { isObject } from '@/lib/json';
import { get, submit } from './client';

export interface FeedBackType {
  id: number | string;
  name: string;
}

interface FeedBack {
  type: FeedBackType['id'];
  feedBack: string;
  /** In the order of their places; an empty place adds nothing. */
  files: readonly (File | null)[];
}

const isFeedBackType = (type: unknown): type is FeedBackType =>
  isObject(type) && ['number', 'string'].includes(typeof type.id) && typeof type.name === 'string';

/** The service defines what one can write about. */
export async function getFeedBackTypes(): Promise<FeedBackType[]> {
  const types = await get('/feedBack/list');
  return Array.isArray(types) ? types.filter(isFeedBackType) : [];
}

export function buildSubmitFeedBackFormData({ type, feedBack, files }: FeedBack): FormData {
  const form = new FormData();
  form.append('type', String(type));
  form.append('feedBack', feedBack);
  for (const file of files) if (file) form.append('files', file);
  return form;
}

/** Whatever is truthy means that the service took it, with or without an envelope. */
export const submitFeedBack = (userId: string, form: FormData): Promise<unknown> =>
  submit(`/feedBack/submit/${encodeURIComponent(userId)}`, form);
