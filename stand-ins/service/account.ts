/*
 * Handles sign-in, access tokens, the user's profile and feedback. Sign-in starts by tying a
 * session id to the browser's cookie and to the state that `signIn` hands out. Once
 * `data.sessions` knows a user for that session, a refresh turns it into an access token. Tokens
 * live only in the memory of `AccessTokens`, while sessions belong to the archive's data.
 */
import { randomBytes } from 'node:crypto';
import { type Archive, withAddress } from './archive';
import { NotSignedIn, ownerOf, Refused, type Routes } from './calls';
import { idOf } from './materials';
import type { SignIn } from './signIn';

/**
 * 24 random bytes become 32 characters of base64url without padding, so a token fits unescaped
 * into a cookie or a query.
 */
const newToken = () => randomBytes(24).toString('base64url');

/** Access tokens end with the service; a session outlives it. */
export class AccessTokens {
  private readonly owners = new Map<string, string>();

  give(userId: string): string {
    const token = newToken();
    this.owners.set(token, userId);
    return token;
  }

  ownerOf = (token: string) => this.owners.get(token) ?? null;
  expire = () => this.owners.clear();
}

export function accountRoutes(archive: Archive, tokens: AccessTokens, signIn: SignIn): Routes {
  const { data } = archive;
  const userOf = (id: string) => {
    const user = data.users.find((one) => one.id === id);
    if (!user) throw new Refused('用户不存在');
    return user;
  };
  return {
    'GET /ucenter/wx/config': (call) => {
      // A browser that already has a session keeps its id, so asking for another code does not
      // sign it out.
      const sessionId = call.sessionId ?? newToken();
      call.setCookie(sessionId);
      return {
        appId: 'wx-stand-in',
        scope: '',
        redirectUrl: `${call.address}/scanned`,
        state: signIn.begin(sessionId),
      };
    },
    'POST /user/refresh': ({ sessionId }) => {
      const userId = sessionId && data.sessions[sessionId];
      if (!userId) throw new NotSignedIn();
      return { accessToken: tokens.give(userId) };
    },
    'POST /user/userInfo': (call) => {
      const { id, name, avatar, avatarByUser, createTime } = userOf(ownerOf(call));
      // The token has to come twice, as the bearer behind `ownerOf` and in the query, and both
      // must lead to the same user.
      if (tokens.ownerOf(call.query.get('accessToken') ?? '') !== id) throw new NotSignedIn();
      return {
        id: idOf(id),
        name,
        status: 1,
        createTime,
        loginType: 1,
        avatar: withAddress(avatar, call.address),
        avatarByUser: withAddress(avatarByUser, call.address),
      };
    },
    'POST /user/updateAvatar': async (call) => {
      const user = userOf(ownerOf(call));
      user.avatarByUser = await archive.keepPicture(call.file);
      return withAddress(user.avatarByUser, call.address);
    },
    'GET /feedBack/list': () => [{ id: 1, name: '功能建议' }, { id: 2, name: '问题反馈' }, { id: 3, name: '其他' }],
    'POST /feedBack/submit/': ({ userId, rest, form }) => {
      if (!userId) throw new NotSignedIn();
      if (rest !== userId) throw new Refused('无权访问', 403);
      data.feedback.push({
        userId,
        type: String(form?.get('type')),
        feedBack: String(form?.get('feedBack')),
        files: form?.getAll('files').length ?? 0,
      });
      return true;
    },
  };
}
