import { CloudOff } from 'lucide-react';
import { useEffect, useEffectEvent } from 'react';
import { ServiceError } from '@/apis/service';
import { Button, EmptyState } from '@/components/ui';
import { isWindowInSight } from '@/lib/windowInSight';

interface ListFailedProps {
  error: unknown;
  ask: () => void;
  onRetry: () => void;
}

const LOOK_EVERY = 5000;

/** While the online service is away, what it did not give is asked for again by itself. Says whether that is so. */
export function useAskingAgain(error: unknown, ask: () => void): boolean {
  const look = useEffectEvent(() => isWindowInSight() && ask());
  const isAway = error instanceof ServiceError;
  useEffect(() => {
    if (!isAway) return undefined;
    const timer = setInterval(() => look(), LOOK_EVERY);
    return () => clearInterval(timer);
  }, [isAway]);
  return isAway;
}

/** In place of a list that the online service did not give. */
export function ListFailed({ error, ask, onRetry }: ListFailedProps) {
  const isAway = useAskingAgain(error, ask);
  return (
    <EmptyState
      role="status"
      icon={<CloudOff />}
      title="无法连接素材服务"
      about={isAway && '服务恢复后，内容会自动显示'}
      actions={<Button look="primary" size="lg" onClick={onRetry}>重试</Button>}
    />
  );
}
