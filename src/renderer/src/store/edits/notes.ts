import type { Table } from 'dexie';
import { ReopeningDatabase } from '@/store/database/reopening';
import type { WritableArea } from '@shared/keyboard';
import { inLine, within } from '@shared/promises';
import { UNKNOWN_GENERATION } from './onboardProfile';
import type { Change } from './change';
import type { AreaChanges } from './unwanted';

/*
 * A program that is killed in the middle of a change leaves a note. By it the next run takes back what is half done, and
 * gives the active profile what was done. Each turn of the queue has its own note, which goes as soon as nobody needs it.
 */

/**
 * A change waits for its note no longer than this: then it is made without one. While a page is being drawn, a note may take
 * 100 ms; but a whole profile waits for ten notes, and a closing window waits only a second for each answer.
 */
const PATIENCE_MS = 120;

/** By what a keyboard is recognised. */
export interface Identity {
  /** Where it is plugged in. */
  id: string;
  serial?: string;
  productId?: number;
  /** Which of its own profiles it uses. */
  profile?: number;
}

interface Noted extends Pick<Change, 'before' | 'after'> {
  area: WritableArea;
  /** The keyboard has this change for good; only the active profile may lack it. */
  isMade?: boolean;
}

interface NoteRecord {
  key?: number;
  /** The run of the program that looks after this note. */
  run: number;
  keyboard: Identity;
  /** The changes in the order in which they were sent. */
  changes: Noted[];
  /** Finished changes are meant only for this local profile: if another one is in use, they are taken back. */
  decidedBy?: string;
}

class NoteBook extends ReopeningDatabase {
  declare turns: Table<NoteRecord, number>;

  constructor() {
    super('unfinished-changes');
    this.version(1).stores({ turns: '++key' });
  }

  /** Stores a note in one go: each step of the library would wait until the page has been drawn. */
  async save(record: NoteRecord): Promise<void> {
    await this.open();
    // A note has to outlive the program, not a power cut.
    const step = this.backendDB().transaction('turns', 'readwrite', { durability: 'relaxed' });
    const ended = new Promise((resolve, reject) => {
      step.oncomplete = resolve;
      step.onabort = () => reject(step.error);
    });
    const notes = step.objectStore('turns');
    // An empty note would only take room.
    const request = record.changes.length ? notes.put(record) : notes.delete(record.key ?? 0);
    step.commit();
    await ended;
    record.key ??= request.result as number;
  }
}

export const book = new NoteBook();
const thisRun = Math.random();

export class Note {
  private readonly inOrder = inLine();

  constructor(readonly record: NoteRecord = { run: thisRun, keyboard: { id: '' }, changes: [] }) {}

  /** To be awaited before the first packet of a change. */
  add(keyboard: Identity, area: WritableArea, { before, after }: Change): Promise<void> {
    this.record.keyboard = keyboard;
    this.record.changes.push({ area, before, after });
    return this.save();
  }

  /** To be awaited before anybody hears that these areas were changed. */
  async markFinished(areas: readonly string[]): Promise<void> {
    for (const noted of this.record.changes) noted.isMade = areas.includes(noted.area);
    await this.save();
  }

  drop(area: string): void {
    this.record.changes = this.record.changes.filter((noted) => noted.area !== area);
    void this.save();
  }

  /** The changes of areas that the turn has changed for good, or those of the others. */
  changes(state: 'finished' | 'unfinished'): AreaChanges[] {
    const { keyboard: { profile }, changes } = this.record;
    const noted = changes.filter((one) => !!one.isMade === (state === 'finished'));
    const changesOf = (area: WritableArea): Change[] =>
      noted.filter((one) => one.area === area)
        .map(({ before, after }) => ({ before, after, generation: UNKNOWN_GENERATION, notes: [this] }));
    return [...new Set(noted.map(({ area }) => area))].map((area) => ({ area, profile, changes: changesOf(area) }));
  }

  /** From now on this run of the program looks after the note. */
  adopt(): void {
    this.record.run = thisRun;
    void this.save();
  }

  /** Never fails: without its note a change is only less safe. */
  private save(): Promise<void> {
    const saved = this.inOrder(() => book.save(this.record));
    return within(PATIENCE_MS, saved, 'The note takes too long')
      .catch((error) => console.warn('[Edits] 记录未完成的修改失败:', error));
  }
}

/** A damaged note, or one of a later version, must keep no keyboard from being changed. */
const isReadable = ({ keyboard, changes }: Partial<NoteRecord>) =>
  keyboard !== undefined && Array.isArray(changes)
  && changes.every(({ before, after }) => [before, after].every(Array.isArray));

/** The notes that earlier runs have left, the oldest first. */
export async function notesLeft(): Promise<Note[]> {
  try {
    const records = await book.turns.toArray();
    return records.filter((record) => record.run !== thisRun && isReadable(record)).map((record) => new Note(record));
  } catch (error) {
    console.warn('[Edits] 读取未完成的修改失败:', error);
    return [];
  }
}
