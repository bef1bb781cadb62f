import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { newerCopy } from '@velmora/core/custom-data/row/row-age';
import type { BatchTail } from '@velmora/core/custom-data/rows-list/batch-tail';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { isSameList } from '@velmora/core/value/is-same-list';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ListInUse } from '../../list-in-use/list-in-use';
import { NOTHING_HELD, orderAroundHeld } from '../../list-in-use/order-around-held';

export interface RowBatchesState {
  rows: readonly CustomDataRow[];
  /** The number of rows in the complete list. */
  rowCount: number | null;
  /** Whether the first rows are being read at the person's request. */
  loadingFirst: boolean;
  tail: BatchTail;
}

export interface RowBatch {
  rows: readonly CustomDataRow[];
  /** The number of rows in the response, if some were invalid. */
  sentRows?: number;
  rowCount: number | null;
  /** The number of rows that unsaved changes have moved into this list, minus those that they have moved out of it. */
  movedIn?: number;
}

export type ReadOutcome = { kind: 'answered' } | { kind: 'overtaken' } | { kind: 'failed'; error: unknown };

export interface FirstReadOptions {
  /** A background read: it shows no loading state, and a failure does not change the end of the list. */
  quiet?: boolean;
  /** Rows that the person uses stay where they are. By default, this is so for every background read. */
  keepsPlaces?: boolean;
  /** Reads as many rows as the list currently has. */
  asManyAsNow?: boolean;
  /** The first rows, if the caller has already requested them together with others. */
  batch?: Promise<RowBatch>;
}

export interface RowBatchesParts {
  /**
   * With `askAnew`, the request uses the current filters and order of the page, otherwise those of its last request.
   */
  read(offset: number, askAnew: boolean): Promise<RowBatch>;
  /** Called when the first rows must be read again, after all changes have ended. */
  readFirstAgain(options: { quiet: boolean }): unknown;
  /** Returns the position at which a new row is inserted. */
  positionOfCreated(rows: readonly CustomDataRow[], created: CustomDataRow): number;
  inUse: Pick<ListInUse, 'held' | 'notifyAtRest'>;
  /** Whether a change is being saved that belongs to this list. Its row stays, also if the site does not have it here yet. */
  isSavedHere?(id: string): boolean;
  /** Whether a row that the person uses is shown in another list. */
  isHeldElsewhere?(id: string): boolean;
  /** Whether a background read may add rows now. Otherwise they come with a later one. */
  mayAdd?(): boolean;
  batchSize?: number;
}

export interface RowBatches {
  store: StoreApi<RowBatchesState>;
  readFirst(options?: FirstReadOptions): Promise<ReadOutcome>;
  readNext(): Promise<void>;
  /** Repeats a read of later rows that has failed. */
  retry(): Promise<void>;
  addCreated(row: CustomDataRow): void;
  /** Removes a row. `isGone` is false if the site still has it in this list, further below. */
  remove(id: string, isGone?: boolean): void;
  /** Sends a change after which the list has other rows or another order. */
  change<Answer>(send: () => Promise<Answer>): Promise<Answer>;
  /** Replaces a row by `fresh`, unless the row in the list is newer. */
  replace(fresh: CustomDataRow): void;
  /** Whether `rowCount` includes the row. One that keeps its place may no longer be in this list on the site. */
  isCounted(row: CustomDataRow): boolean;
  /** Removes all rows, and ignores running reads. */
  forget(): void;
}

/** The number of rows that are known to be there. For a hidden group, no row is loaded. */
export const knownRowCount = ({ rows, rowCount }: Pick<RowBatchesState, 'rows' | 'rowCount'>): number =>
  Math.max(rows.length, rowCount ?? 0);

export const rowIn = ({ store }: Pick<RowBatches, 'store'>, rowId: string): CustomDataRow | undefined =>
  store.getState().rows.find(({ id }) => id === rowId);

/**
 * A list that reads its rows in batches, while rows are changed and created on the page and on the site. Only the
 * newest read counts. A row that was created here stays until the response to a read that was sent after it. Rows that
 * have not changed keep their object, so that they are not drawn again.
 */
export function createRowBatches({
  read,
  readFirstAgain,
  positionOfCreated,
  inUse,
  isSavedHere = () => false,
  isHeldElsewhere = () => false,
  mayAdd = () => true,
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
   * The rows in the responses of the site. Their number, plus the number of rows that were inserted before them on the
   * site, is the position of the next batch.
   */
  let counted = new WeakSet<CustomDataRow>();
  let ahead = 0;
  let movedIn = 0;

  let settledTail: BatchTail = 'ended';
  let firstIsBeingRead = false;
  let firstReadsSent = 0;

  let runningChanges = 0;
  /** Whether later rows must be read when all changes have ended. */
  let mustReadLater = false;
  let plannedFirstRead: 'quiet' | 'loud' | null = null;

  /** For each row that was created here, the number of reads of the first batch that were sent before it. */
  const createdRows = new Map<string, number>();

  /** The ids of rows that keep their place although the site no longer has them in this list. */
  let left: ReadonlySet<string> = new Set();

  const settle = (tail: BatchTail, state: Partial<RowBatchesState> = {}) => {
    settledTail = tail;
    store.setState({ ...state, tail });
  };

  /** The state changes only after the read has ended, because a listener may start the next one at once. */
  const settleFirst = (tail: BatchTail, state: Partial<RowBatchesState> = {}) => {
    firstIsBeingRead = false;
    settle(tail, { ...state, loadingFirst: false });
  };

  const rowsById = () => new Map(store.getState().rows.map((row) => [row.id, row]));

  const countedRows = () => store.getState().rows.filter((row) => counted.has(row)).length;

  const readFirst = async ({
    quiet = false,
    keepsPlaces = quiet,
    asManyAsNow = false,
    batch,
  }: FirstReadOptions = {}) => {
    // If this read replaces a running read of later rows, it includes them, because the person has scrolled there.
    const wanted = asManyAsNow ? countedRows() + (store.getState().tail === 'reading' ? 1 : 0) : 0;
    const isNewest = reads.begin();
    const sent = ++firstReadsSent;
    firstIsBeingRead = true;
    mustReadLater = false;
    store.setState({ tail: 'waiting', ...(!quiet && { loadingFirst: true }) });

    try {
      let last = await (batch ?? read(0, !quiet));
      if (!isNewest()) return { kind: 'overtaken' } as const;
      const { rowCount, movedIn: moved = 0 } = last;
      const gathered = new Map<string, CustomDataRow>();
      const gather = (batchRows: readonly CustomDataRow[]) => {
        const rowsNow = rowsById();
        for (const row of batchRows) {
          if (!gathered.has(row.id)) gathered.set(row.id, newerCopy(rowsNow.get(row.id), row));
        }
      };
      gather(last.rows);
      // For a hidden group, the response contains only the number of rows, so the rows must still be read.
      let tail: BatchTail = last.rows.length === 0 && rowCount ? 'more' : tailAfter(last, batchSize, 0);

      while (gathered.size < wanted && tail === 'more') {
        const position = gathered.size - moved;
        last = await read(position, false);
        if (!isNewest()) return { kind: 'overtaken' } as const;
        gather(last.rows);
        tail = tailAfter(last, batchSize, position);
        if (gathered.size - moved === position) break;
      }

      const rowsNow = rowsById();
      const answered = [...gathered.values()].map((row) => newerCopy(rowsNow.get(row.id), row));
      counted = new WeakSet(answered);
      movedIn = moved;
      settleFirst(tail, laidOver(answered, { rowCount, tail, sent, keepsPlaces }));
      return { kind: 'answered' } as const;
    } catch (error) {
      if (!isNewest()) return { kind: 'overtaken' } as const;
      settleFirst(quiet ? settledTail : 'ended');
      return { kind: 'failed', error } as const;
    }
  };

  /**
   * Lays a response over the rows on the screen. Those that were created after the read was sent stay, because the
   * response cannot contain them.
   */
  const laidOver = (
    answered: readonly CustomDataRow[],
    { rowCount, tail, sent, keepsPlaces }: AnsweredRead,
  ): Partial<RowBatchesState> => {
    const { rows: shown } = store.getState();
    const shownIds = idsOf(shown);
    const answeredIds = idsOf(answered);
    const created = new Set<string>();
    for (const [id, sentBefore] of createdRows) {
      if (sent > sentBefore && !isSavedHere(id)) createdRows.delete(id);
      else if (shownIds.has(id) && !answeredIds.has(id)) created.add(id);
    }

    const held = keepsPlaces ? inUse.held() : NOTHING_HELD;
    const isHeld = (id: string) => created.has(id) || held.isHeld(id);
    const here = keepsPlaces
      ? answered.filter(({ id }) => shownIds.has(id) || (mayAdd() && !isHeldElsewhere(id)))
      : answered;
    const rows = orderAroundHeld(shown, here, { ...held, isHeld });
    ahead = answered.length - here.length;
    if (!isSameList(rows, answered)) inUse.notifyAtRest();

    // If the list was not read to its end, a missing row may only have moved down.
    left =
      tail === 'more' ? new Set() : idsOf(rows.filter(({ id }) => !answeredIds.has(id) && !created.has(id)));
    return {
      rows: isSameList(shown, rows) ? shown : rows,
      rowCount: rowCount === null ? null : rowCount + created.size,
    };
  };

  const readLater = async () => {
    store.setState({ tail: 'reading' });
    if (runningChanges > 0) {
      mustReadLater = true;
      return;
    }
    const isNewest = reads.begin();
    const position = countedRows() + ahead - movedIn;
    try {
      const batch = await read(position, false);
      if (!isNewest()) return;
      const { rows } = store.getState();
      const rowsNow = rowsById();
      const added: CustomDataRow[] = [];
      for (const row of batch.rows) {
        const known = rowsNow.get(row.id);
        const isElsewhere = !known && isHeldElsewhere(row.id);
        // If a row was already in the list, it has moved down on the site, and so has the position of the next batch.
        if (isElsewhere || (known && counted.has(known))) ahead++;
        else counted.add(known ?? row);
        if (!known && !isElsewhere) added.push(row);
      }
      settle(tailAfter(batch, batchSize, position), { rows: [...rows, ...added] });
    } catch {
      if (isNewest()) settle('failed');
    }
  };

  /** If both a visible and a background read are needed, the visible one is done. */
  const planFirstRead = (kind: 'quiet' | 'loud') => {
    if (plannedFirstRead !== 'loud') plannedFirstRead = kind;
  };

  const runPlannedReads = () => {
    if (runningChanges > 0) return;
    if (plannedFirstRead) {
      const quiet = plannedFirstRead === 'quiet';
      plannedFirstRead = null;
      mustReadLater = false;
      void readFirstAgain({ quiet });
    } else if (mustReadLater && !firstIsBeingRead) {
      mustReadLater = false;
      void readLater();
    }
  };

  const replace: RowBatches['replace'] = (fresh) => {
    const { rows } = store.getState();
    const place = rows.findIndex(({ id }) => id === fresh.id);
    const shown = rows[place];
    const kept = newerCopy(shown, fresh);
    if (!shown || kept === shown) return;
    if (counted.has(shown)) counted.add(kept);
    store.setState({ rows: rows.with(place, kept) });
  };

  return {
    store,
    readFirst,

    async readNext() {
      if (store.getState().tail === 'more' && !firstIsBeingRead) await readLater();
    },

    async retry() {
      if (store.getState().tail === 'failed' && !firstIsBeingRead) await readLater();
    },

    addCreated(created) {
      createdRows.set(created.id, firstReadsSent);
      const { rows, rowCount } = store.getState();
      if (rows.some(({ id }) => id === created.id)) return replace(created);
      store.setState({
        rows: rows.toSpliced(positionOfCreated(rows, created), 0, created),
        rowCount: rowCount === null ? null : rowCount + 1,
      });
    },

    remove(id, isGone = true) {
      createdRows.delete(id);
      const { rows, rowCount } = store.getState();
      const row = rows.find((each) => each.id === id);
      if (!row) return;
      if (!counted.has(row) && ahead > 0) ahead--;
      const isCounted = isGone && !left.has(id);
      store.setState({
        rows: rows.filter((each) => each !== row),
        rowCount: rowCount === null || !isCounted ? rowCount : rowCount - 1,
      });
    },

    async change(send) {
      const firstWasBeingRead = firstIsBeingRead;
      const sentBefore = firstReadsSent;
      if (store.getState().tail === 'reading' && !firstIsBeingRead) {
        // The response of a running read may be older than the change, so it is ignored.
        reads.begin();
        mustReadLater = true;
      }
      runningChanges++;
      try {
        return await send();
      } finally {
        runningChanges--;
        if (firstIsBeingRead && !store.getState().loadingFirst) {
          // The response of a running read could revert the change, so it is ignored.
          reads.begin();
          settleFirst(settledTail);
          planFirstRead('quiet');
        } else if (firstWasBeingRead || firstReadsSent !== sentBefore) {
          planFirstRead('loud');
        }
        runPlannedReads();
      }
    },

    replace,
    isCounted: (row) => counted.has(row) || createdRows.has(row.id),

    forget() {
      reads.begin();
      createdRows.clear();
      counted = new WeakSet();
      ahead = 0;
      movedIn = 0;
      mustReadLater = false;
      settleFirst('ended', { rows: [], rowCount: null });
    },
  };
}

interface AnsweredRead extends Pick<RowBatchesState, 'rowCount' | 'tail'> {
  /** The number of the read. */
  sent: number;
  keepsPlaces: boolean;
}

const idsOf = (rows: readonly CustomDataRow[]): ReadonlySet<string> => new Set(rows.map(({ id }) => id));

/**
 * The number of rows decides if it is known. Otherwise an invalid row in the middle would look like the end of the
 * list.
 */
function tailAfter(
  { rows, sentRows = rows.length, rowCount }: RowBatch,
  batchSize: number,
  position: number,
): BatchTail {
  const hasMore = rowCount === null ? sentRows >= batchSize : position + rows.length < rowCount;
  return hasMore && rows.length > 0 ? 'more' : 'ended';
}
