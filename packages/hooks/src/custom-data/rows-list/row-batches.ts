import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { editTimeOf } from '@velmora/core/custom-data/row/row-age';
import type { BatchTail } from '@velmora/core/custom-data/rows-list/batch-tail';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RowBatchesState {
  rows: readonly CustomDataRow[];
  /** How many rows the whole list has. */
  rowCount: number | null;
  /** A read of the first batch that the person asked for is out. */
  loadingFirst: boolean;
  tail: BatchTail;
}

export interface RowBatch {
  rows: readonly CustomDataRow[];
  /** How many came, if some of them could not be read. */
  sentRows?: number;
  rowCount: number | null;
}

export type ReadOutcome = { kind: 'answered' } | { kind: 'overtaken' } | { kind: 'failed'; error: unknown };

export interface FirstReadOptions {
  /** Shows no loading, and keeps the end of the list when it fails. */
  quiet?: boolean;
  /** Reads on until as many rows are back as are in hand now. */
  held?: boolean;
  /** The first batch, where the caller has already asked for it together with others. */
  batch?: Promise<RowBatch>;
}

export interface RowBatchesParts {
  /** With `askAnew` the page asks with its present filters and order; otherwise with those of its last request. */
  read(offset: number, askAnew: boolean): Promise<RowBatch>;
  /** The page's own read of the first batch, for which the list asks once every change has landed. */
  readFirstAgain(options: { quiet: boolean }): unknown;
  /** The place of a new row among rows. */
  bornStandsAt(rows: readonly CustomDataRow[], born: CustomDataRow): number;
  batchSize?: number;
}

export interface RowBatches {
  store: StoreApi<RowBatchesState>;
  readFirst(options?: FirstReadOptions): Promise<ReadOutcome>;
  readNext(): Promise<void>;
  /** Reads a later batch again that failed. */
  retry(): Promise<void>;
  addBorn(row: CustomDataRow): void;
  /** Takes a row out. The caller lowers the count, if the site took the row away too. */
  remove(id: string): void;
  /** Sends a change of rows. `shownInHand` when the rows in hand already show it. */
  change<Answer>(send: () => Promise<Answer>, options?: { shownInHand?: boolean }): Promise<Answer>;
  /** Asks for a quiet read of the first batch as soon as no change is out. */
  oweFirstRead(): void;
  firstReadsSent(): number;
  setRows(rows: readonly CustomDataRow[]): void;
  /** Puts a fresh copy of a row in place of the one in hand, unless that is newer. */
  replace(fresh: CustomDataRow): void;
  /** Drops the rows, and whatever a read under way would bring. */
  forget(): void;
}

/**
 * A list of rows that is read batch by batch, while the page saves and makes rows and the site's list moves under it.
 * Only the newest read counts. A row that was made here stays until a read that was sent after it answers. A row that
 * did not change stays the same object, so that a screen draws only what did.
 */
export function createRowBatches({
  read,
  readFirstAgain,
  bornStandsAt,
  batchSize = 100,
}: RowBatchesParts): RowBatches {
  const store = createStore<RowBatchesState>(() => ({
    rows: [],
    rowCount: null,
    loadingFirst: false,
    tail: 'ended',
  }));
  const reads = createLatestGate();

  /**
   * The rows that batches brought, as they came. Their number, and the number of rows that turned out to stand before
   * them at the site, tell where the next batch begins.
   */
  let counted = new WeakSet<CustomDataRow>();
  let ahead = 0;

  let settledTail: BatchTail = 'ended';
  let firstIsOut = false;
  let firstReadsSent = 0;

  let changesOut = 0;
  /** A later batch waits until every change has landed. */
  let owesLater = false;
  let owedFirst: 'quiet' | 'loud' | null = null;

  /** By the id of a row that was made here, how many reads of the first batch had been sent by then. */
  const births = new Map<string, number>();

  const settle = (tail: BatchTail, state: Partial<RowBatchesState> = {}) => {
    settledTail = tail;
    store.setState({ ...state, tail });
  };

  /** The read is over before anybody hears of it, since whoever does may read on at once. */
  const settleFirst = (tail: BatchTail, state: Partial<RowBatchesState> = {}) => {
    firstIsOut = false;
    settle(tail, { ...state, loadingFirst: false });
  };

  const rowsById = () => new Map(store.getState().rows.map((row) => [row.id, row]));

  const readFirst = async ({ quiet = false, held = false, batch }: FirstReadOptions = {}) => {
    const { rows, tail: tailBefore } = store.getState();
    // The later batch that this read overtakes is read with it: somebody has scrolled there.
    const wanted = held ? rows.length + (tailBefore === 'reading' ? 1 : 0) : 0;
    const isNewest = reads.begin();
    const sent = ++firstReadsSent;
    firstIsOut = true;
    owesLater = false;
    store.setState({ tail: 'waiting', ...(!quiet && { loadingFirst: true }) });

    try {
      let last = await (batch ?? read(0, !quiet));
      if (!isNewest()) return { kind: 'overtaken' } as const;
      const { rowCount } = last;
      const gathered = new Map<string, CustomDataRow>();
      const gather = (batchRows: readonly CustomDataRow[]) => {
        const inHand = rowsById();
        for (const row of batchRows) {
          if (!gathered.has(row.id)) gathered.set(row.id, copyToKeep(inHand.get(row.id), row));
        }
      };
      gather(last.rows);
      // A hidden group is answered by its count alone: its rows are still to be read.
      let tail: BatchTail = last.rows.length === 0 && rowCount ? 'more' : tailAfter(last, batchSize, 0);

      while (gathered.size < wanted && tail === 'more') {
        const position = gathered.size;
        last = await read(position, false);
        if (!isNewest()) return { kind: 'overtaken' } as const;
        gather(last.rows);
        tail = tailAfter(last, batchSize, position);
        if (gathered.size === position) break;
      }

      const inHand = rowsById();
      const answered = [...gathered.values()].map((row) => copyToKeep(inHand.get(row.id), row));
      counted = new WeakSet(answered);
      ahead = 0;
      settleFirst(tail, withBirths(answered, rowCount, sent));
      return { kind: 'answered' } as const;
    } catch (error) {
      if (!isNewest()) return { kind: 'overtaken' } as const;
      settleFirst(quiet ? settledTail : 'ended');
      return { kind: 'failed', error } as const;
    }
  };

  /** Adds the rows that were made after the read was sent, which it cannot know. */
  const withBirths = (answered: CustomDataRow[], answeredCount: number | null, sent: number) => {
    const held = rowsById();
    const rows = [...answered];
    let rowCount = answeredCount;
    for (const [id, sentBefore] of births) {
      const born = held.get(id);
      if (sent > sentBefore) {
        births.delete(id);
      } else if (born && !answered.some((row) => row.id === id)) {
        rows.splice(bornStandsAt(rows, born), 0, born);
        if (rowCount !== null) rowCount++;
      }
    }
    return { rows: sameListIfEqual(store.getState().rows, rows), rowCount };
  };

  const readLater = async () => {
    store.setState({ tail: 'reading' });
    if (changesOut > 0) {
      owesLater = true;
      return;
    }
    const isNewest = reads.begin();
    const position = store.getState().rows.filter((row) => counted.has(row)).length + ahead;
    try {
      const batch = await read(position, false);
      if (!isNewest()) return;
      const { rows } = store.getState();
      const held = rowsById();
      const added: CustomDataRow[] = [];
      for (const row of batch.rows) {
        const known = held.get(row.id);
        // A row that came before has moved down at the site, and so has the place of the next batch.
        if (known && counted.has(known)) ahead++;
        else counted.add(known ?? row);
        if (!known) added.push(row);
      }
      settle(tailAfter(batch, batchSize, position), { rows: [...rows, ...added] });
    } catch {
      if (isNewest()) settle('failed');
    }
  };

  /** A loud read that is owed is never made quiet. */
  const oweFirst = (kind: 'quiet' | 'loud') => {
    if (owedFirst !== 'loud') owedFirst = kind;
  };

  const readWhatIsOwed = () => {
    if (changesOut > 0) return;
    if (owedFirst) {
      const quiet = owedFirst === 'quiet';
      owedFirst = null;
      owesLater = false;
      void readFirstAgain({ quiet });
    } else if (owesLater && !firstIsOut) {
      owesLater = false;
      void readLater();
    }
  };

  return {
    store,
    readFirst,

    async readNext() {
      if (store.getState().tail === 'more' && !firstIsOut) await readLater();
    },

    async retry() {
      if (store.getState().tail === 'failed' && !firstIsOut) await readLater();
    },

    addBorn(born) {
      births.set(born.id, firstReadsSent);
      const { rows, rowCount } = store.getState();
      if (rows.some(({ id }) => id === born.id)) {
        store.setState({ rows: rows.map((row) => (row.id === born.id ? born : row)) });
        return;
      }
      store.setState({
        rows: rows.toSpliced(bornStandsAt(rows, born), 0, born),
        rowCount: rowCount === null ? null : rowCount + 1,
      });
    },

    remove(id) {
      births.delete(id);
      const { rows } = store.getState();
      const row = rows.find((each) => each.id === id);
      if (!row) return;
      if (!counted.has(row) && ahead > 0) ahead--;
      store.setState({ rows: rows.filter((each) => each !== row) });
    },

    async change(send, { shownInHand = false } = {}) {
      if (shownInHand && firstIsOut && !store.getState().loadingFirst) {
        // The answer on its way would bring back what stood there before the change.
        reads.begin();
        settleFirst(settledTail);
        oweFirst('quiet');
      }
      const firstWasOut = firstIsOut;
      const sentBefore = firstReadsSent;
      if (store.getState().tail === 'reading' && !firstIsOut) {
        // Drops the answer of the batch under way, which may be older than the change.
        reads.begin();
        owesLater = true;
      }
      changesOut++;
      let refused = false;
      try {
        return await send();
      } catch (error) {
        refused = true;
        throw error;
      } finally {
        changesOut--;
        if (firstWasOut || firstReadsSent !== sentBefore) oweFirst('loud');
        else if (refused && shownInHand) oweFirst('quiet');
        readWhatIsOwed();
      }
    },

    oweFirstRead() {
      oweFirst('quiet');
      readWhatIsOwed();
    },

    firstReadsSent: () => firstReadsSent,
    setRows: (rows) => store.setState({ rows }),

    replace(fresh) {
      const { rows } = store.getState();
      const place = rows.findIndex(({ id }) => id === fresh.id);
      const held = rows[place];
      const kept = copyToKeep(held, fresh);
      if (!held || kept === held) return;
      if (counted.has(held)) counted.add(kept);
      store.setState({ rows: rows.with(place, kept) });
    },

    forget() {
      reads.begin();
      births.clear();
      counted = new WeakSet();
      ahead = 0;
      owesLater = false;
      settleFirst('ended', { rows: [], rowCount: null });
    },
  };
}

/** A response may be older than the copy in hand, which a save brought meanwhile. */
function copyToKeep(held: CustomDataRow | undefined, fresh: CustomDataRow): CustomDataRow {
  if (!held || held === fresh) return fresh;
  return editTimeOf(fresh) < editTimeOf(held) || holdsSameData(held, fresh) ? held : fresh;
}

const sameListIfEqual = (held: readonly CustomDataRow[], next: readonly CustomDataRow[]) =>
  held.length === next.length && held.every((row, place) => row === next[place]) ? held : next;

/** The count decides where there is one: a row that could not be read makes a batch short in the middle of the list. */
function tailAfter(
  { rows, sentRows = rows.length, rowCount }: RowBatch,
  batchSize: number,
  position: number,
): BatchTail {
  const hasMore = rowCount === null ? sentRows >= batchSize : position + rows.length < rowCount;
  return hasMore && rows.length > 0 ? 'more' : 'ended';
}
