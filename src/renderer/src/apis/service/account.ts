import { isObject } from '@/lib/json';
import { get, post, save } from './client';
import { addressOf, textOf } from './materials';

export interface UserInfo {
  id: string;
  name: string;
  /** Came with the account. */
  avatar: string;
  status: number;
  createTime: number | string;
  /** 1: a WeChat account. */
  loginType: number;
  /** Uploaded by the user, shown in preference. */
  avatarByUser: string;
}

export const nobody: Readonly<UserInfo> = {
  id: '',
  name: '',
  avatar: '',
  status: 0,
  createTime: '',
  loginType: 0,
  avatarByUser: '',
};

/** Of whatever a record holds, what can be shown. */
export function userInfoIn(record: unknown): UserInfo {
  const given = isObject(record) ? record : {};
  const isReadable = (name: string, none: unknown) =>
    typeof given[name] === typeof none || (name === 'createTime' && typeof given[name] === 'number');
  const fields = Object.entries(nobody).map(([name, none]) => [name, isReadable(name, none) ? given[name] : none]);
  return { ...Object.fromEntries(fields), id: textOf(given.id) } as UserInfo;
}

export async function getUserProfile(): Promise<UserInfo> {
  // The service wants the token in the query here: it must be that of the moment, also after a refresh.
  const reply = await post((token) => `/user/userInfo?accessToken=${encodeURIComponent(token)}`);
  if (!isObject(reply) || reply.id === undefined || reply.id === null) throw new Error('请求失败');
  return userInfoIn(reply);
}

/** Gives the address of the new picture; `formData` holds it as "file". */
export const updateUserAvatar = async (formData: FormData): Promise<string> =>
  addressOf(await save('/user/updateAvatar', formData));

interface WeChatLoginConfig {
  appId: string;
  scope: string;
  redirectUrl: string;
  /** Names this attempt on the login socket. */
  state: string;
}

/** Fails without a message when the answer is none. */
export async function getLoginConfig(): Promise<WeChatLoginConfig> {
  const reply = await get('/ucenter/wx/config');
  if (!isObject(reply) || typeof reply.appId !== 'string') throw new Error();
  const text = (name: string) => textOf(reply[name]);
  return { appId: reply.appId, scope: text('scope'), redirectUrl: text('redirectUrl'), state: text('state') };
}
