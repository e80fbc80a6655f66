import { session } from '@/apis/service';

let last = 0;

/** Of two moments the later one is the greater. */
export const moment = (): number => ++last;

interface Known<T> {
  /** As the user sees it. */
  record: T;
  /** As the service has it; nothing where only the next list can tell. */
  kept: T | undefined;
  /** The moment since which it has it so: whatever was asked for before knows less. */
  since: number;
  /** When it was new; 0 for what a list brought. */
  added: number;
  /** Saves that have no answer yet. */
  open: number;
  /** Ends with the last of them, and never fails. */
  queue: Promise<unknown>;
}

/** The part of the records that a page looks at, and all that there are. */
export type Look = 'part' | 'all';
const both: readonly Look[] = ['part', 'all'];

/**
 * What the service keeps for its user, by id, and beside it what the last lists held. Answers come late and overtake one
 * another: a list counts for a record only when it was asked for after its last save had been answered.
 */
export class SavedRecords<T extends { id: string }> {
  private readonly known = new Map<string, Known<T>>();
  private readonly deleted = new Map<string, number>();
  private readonly ids: Record<Look, readonly string[]> = { part: [], all: [] };
  /** When each of them was asked for. */
  private readonly asked: Record<Look, number> = { part: 0, all: 0 };
  /** Whatever was asked for before belongs to somebody who has left. */
  private cleared = 0;

  get = (id: string): T | undefined => this.known.get(id)?.record;

  kept = (id: string): T | undefined => this.known.get(id)?.kept;

  list = (look: Look = 'part'): T[] => this.ids[look].flatMap((id) => this.get(id) ?? []);

  /** `asked` is a moment before the question was sent. */
  setList(records: readonly T[], asked: number, looks = both): void {
    if (asked < this.cleared) return;
    const current = records.filter(({ id }) => !this.wasDeleted(id, asked));
    for (const record of current) this.learn(record, asked);
    const unheardOf: string[] = [];
    for (const [id, known] of this.known) {
      this.takeBack(id);
      if (known.added > asked) unheardOf.push(id);
    }
    const ids = [...new Set([...unheardOf.reverse(), ...current.map(({ id }) => id)])];
    for (const look of looks) {
      if (asked < this.asked[look]) continue;
      this.asked[look] = asked;
      this.ids[look] = ids;
    }
    this.ids.all = [...new Set([...this.ids.all, ...ids])];
  }

  /** Takes over what the service told, unless more is known by now. The list stays as it is. */
  learn(record: T, asked: number): void {
    if (asked < this.cleared || this.wasDeleted(record.id, asked)) return;
    const known = this.known.get(record.id);
    if (!known) {
      this.known.set(record.id, { record, kept: record, since: asked, added: 0, open: 0, queue: Promise.resolve() });
    } else if (known.since <= asked) Object.assign(known, { kept: record, since: asked });
  }

  /** New, also to the service, which lists it first. A list may have brought it, and the user deleted it already. */
  add(record: T): void {
    if (this.known.has(record.id) || this.deleted.has(record.id)) return;
    const added = moment();
    this.learn(record, added);
    this.known.get(record.id)!.added = added;
    for (const look of both) this.ids[look] = [record.id, ...this.ids[look]];
  }

  /** The service has changed it. */
  change(id: string, changes: Partial<T>): void {
    const known = this.known.get(id);
    if (!known) return;
    known.record = { ...known.record, ...changes };
    known.kept &&= { ...known.kept, ...changes };
    known.since = moment();
  }

  /**
   * The changes are seen at once; a save that fails is taken back by the next list. Saves of one record go out one after
   * another, each made from the record as it is then.
   */
  async save(id: string, changes: Partial<T>, send: (record: T) => Promise<unknown>): Promise<void> {
    const known = this.known.get(id);
    if (!known) return;
    const began = session.current;
    known.record = { ...known.record, ...changes };
    known.open++;
    const answer = known.queue.then(async () => {
      session.check(began);
      const { record } = known;
      await send(record);
      known.kept = record;
      known.since = moment();
    });
    known.queue = answer.catch(() => undefined);
    try {
      await answer;
    } finally {
      known.open--;
    }
  }

  /** What has failed, and nothing that is still on its way. */
  takeBack(id: string): void {
    const known = this.known.get(id);
    if (known?.kept && !known.open) known.record = known.kept;
  }

  /** What was shown when the program ended, and the service had not taken. */
  doubt(ids: readonly string[]): void {
    for (const id of ids) {
      const known = this.known.get(id);
      if (known) known.kept = undefined;
    }
  }

  delete(ids: readonly string[]): void {
    for (const id of ids) {
      this.known.delete(id);
      this.deleted.set(id, moment());
    }
  }

  private wasDeleted = (id: string, asked: number): boolean => (this.deleted.get(id) ?? 0) > asked;

  isDeleted = (id: string): boolean => this.deleted.has(id);

  /** No id is given twice: what was deleted stays so, whoever signs in. */
  clear(): void {
    this.known.clear();
    for (const look of both) this.ids[look] = [];
    this.cleared = moment();
  }
}
