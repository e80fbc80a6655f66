import { createStore } from 'zustand';
import { LaterEdit } from '@/store/edits';
import type { KeyTravel } from '@shared/keyboard';

/** What the user means for some keys. */
export interface TravelChange {
  slots: readonly number[];
  values: Partial<KeyTravel>;
  /** Rapid trigger's press and release are set to one value. */
  isCoupled: boolean;
}

interface Shown {
  /** Seen at the sliders alone: while one is dragged, and until a run of small steps has ended. */
  draft: TravelChange | null;
  /** On their way to the keyboard. */
  underWay: readonly TravelChange[];
}

const STEP_COMMIT_MS = 900;

const targetOf = ({ slots, values, isCoupled }: TravelChange) =>
  JSON.stringify([slots, Object.keys(values), isCoupled]);

/** Everything between a slider and the keyboard. Each write takes the whole area, so only the end of an act is written. */
export function createTravelEdits(write: (change: TravelChange) => Promise<unknown>) {
  const store = createStore<Shown>()(() => ({ draft: null, underWay: [] }));
  const later = new LaterEdit(STEP_COMMIT_MS);
  /** What `later` will send. */
  let waiting: TravelChange | undefined;

  /** Nobody means the draft any more, but it stays until another value comes. */
  let isLeft = false;

  const draw = (draft: TravelChange | null) => {
    isLeft = false;
    store.setState({ draft });
  };
  const send = async (change: TravelChange): Promise<unknown> => {
    waiting = undefined;
    draw(null);
    store.setState(({ underWay }) => ({ underWay: [...underWay, change] }));
    try {
      return await write(change);
    } finally {
      store.setState(({ underWay }) => ({ underWay: underWay.filter((other) => other !== change) }));
    }
  };
  /** A newer value takes the place of one that waits; anything else lets that go first. */
  const makeWay = (change: TravelChange) => {
    if (waiting && targetOf(waiting) === targetOf(change)) later.cancel();
    else later.flush();
  };

  return {
    store,
    /** Shows a value that is not meant yet. */
    preview(change: TravelChange) {
      later.flush();
      draw(change);
    },
    endPreview() {
      if (!waiting && !isLeft) draw(null);
    },
    leavePreview() {
      isLeft = true;
    },
    /** Shows again what the keyboard holds, where a preview was left. */
    renew() {
      if (isLeft) draw(null);
    },
    commit(change: TravelChange): Promise<unknown> {
      makeWay(change);
      return send(change);
    },
    /** Commits when no other step of the same value follows soon. */
    commitSoon(change: TravelChange) {
      makeWay(change);
      draw(change);
      waiting = change;
      void later.run(() => send(change));
    },
  };
}

export type TravelEdits = ReturnType<typeof createTravelEdits>;
