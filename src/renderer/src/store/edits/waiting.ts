import { Later } from '@/lib/later';
import { useActiveDeviceStore } from '@/store/activeDevice';
import type { Moment } from './alarms';
import { lastConnection } from './connections';

const connectedId = () => useActiveDeviceStore.getState().connectedDeviceId;

/** In the life of the keyboard in use. */
export const thisMoment = (): Moment | undefined => lastConnection(connectedId() ?? '')?.alarms.moment;

/** In the order in which they were chosen. */
const waiting = new Set<LaterEdit>();

/** Puts everything into the queue that still waits for another choice of the user. */
export function sendWaiting(): void {
  const changes = [...waiting];
  // Each of them is an edit, which comes here first.
  waiting.clear();
  for (const change of changes) change.flush();
}

/**
 * A change that is made when the user has stopped to choose, or earlier: before any other change, and before the
 * keyboard is left. One that took its place never gets it. It may have got another profile meanwhile, too: so the act
 * learns the moment of the choice.
 */
export class LaterEdit extends Later {
  override run<T>(act: (moment?: Moment) => Promise<T>): Promise<T | undefined> {
    const id = connectedId();
    const moment = thisMoment();
    const made = super.run(async () => (connectedId() === id ? act(moment) : undefined));
    waiting.add(this);
    return made;
  }

  override flush(): void {
    waiting.delete(this);
    super.flush();
  }

  override cancel(): void {
    waiting.delete(this);
    super.cancel();
  }
}
