import { useCallback, useState } from 'react';
import { useUserStore } from '@/store/user';

/**
 * Keys what a page holds of its user. Signing out, or in for the first time, takes nothing away; somebody else begins
 * anew. The second result is for a page that holds nothing of its user any more: what it gets then is the next one's.
 */
export function useUserKey(): [key: number, forgetUser: () => void] {
  const id = useUserStore((user) => user.userInfo.id);
  const [owner, setOwner] = useState({ id, key: 0 });
  if (id && id !== owner.id) setOwner({ id, key: owner.id ? owner.key + 1 : owner.key });
  const forgetUser = useCallback(() => setOwner(({ key }) => ({ id: '', key })), []);
  return [owner.key, forgetUser];
}
