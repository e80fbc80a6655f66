import { useState } from 'react';
import { useUserStore } from '@/store/user';

/**
 * Keys what a page holds of its user. Signing out, or in for the first time, takes nothing away; somebody else begins
 * anew.
 */
export function useUserKey(): number {
  const id = useUserStore((user) => user.userInfo.id);
  const [owner, setOwner] = useState({ id, key: 0 });
  if (id && id !== owner.id) setOwner({ id, key: owner.id ? owner.key + 1 : owner.key });
  return owner.key;
}
