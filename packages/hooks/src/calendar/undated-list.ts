import {
  readUndatedBatch,
  type CalendarScope,
  type UndatedBatch,
  type UndatedLine,
} from '@velmora/core/calendar/calendar-requests';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import type { BatchTail } from '@velmora/core/custom-data/rows-list/batch-tail';
import { messageForPerson } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf } from '@velmora/core/http/request-failures';
import { isRecord } from '@velmora/core/value/is-record';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { RowPlaces } from './row-places';
import type { SeenRows } from './seen-rows';

export interface UndatedListState {
  rows: readonly UndatedLine[];
  /** The number of rows in the complete list. Null until the first batch was read, and if that has failed. */
  lineCount: number | null;
  /** The error message of the first batch, or an empty text. */
  failed: string;
  tail: BatchTail;
}

/** The rows without a date, which are read in batches. */
export interface UndatedList {
  store: StoreApi<UndatedListState>;
  /** Reads the first batch with the current views and filters. */
  reload(): Promise<void>;
  /**
   * Reads the loaded rows again in the background. If the first batch could not be read, reads that. Resolves to whether
   * the read has not failed.
   */
  rereadQuietly(): Promise<boolean>;
  readMore(): Promise<void>;
  /** Repeats the read of a later batch that has failed. */
  retry(): Promise<void>;
}

export interface UndatedListParts {
  http: HttpClient;
  /** The filters and views for a request that is sent now. */
  scope(): CalendarScope;
  seenRows: SeenRows;
  places: Pick<RowPlaces, 'reading'>;
}

/** A row without a date in two views is listed twice. */
export const lineKey = ({ id, viewId }: UndatedLine): string => `${viewId}:${id}`;

export function createUndatedList({ http, scope, seenRows, places }: UndatedListParts): UndatedList {
  const store = createStore<UndatedListState>(() => ({
    rows: [],
    lineCount: null,
    failed: '',
    tail: 'ended',
  }));
  const lists = createLatestGate();
  /** Returns false once the list was read again from its first batch. */
  let isSameList = lists.begin();
  /** Reads of the same list run one after another, because otherwise one would drop the rows of the other. */
  let inTurn = createOneAfterAnother();
  /** Null until the first batch was read. */
  let reader: BatchReader | null = null;

  const inList = (read: (isWanted: () => boolean) => Promise<void>) => {
    const isWanted = isSameList;
    return inTurn(async () => {
      if (isWanted()) await read(isWanted);
    });
  };
  const readFromStart = (asked: CalendarScope) => createBatchReader(http, asked, places.reading('undated'));
  const note = (lines: readonly UndatedLine[], { scope: asked, tellPlaces }: BatchReader) => {
    tellPlaces(lines);
    seenRows.note(
      asked.rowState,
      lines.map(({ id, title }) => ({ rowId: id, title })),
    );
  };

  const reload = () => {
    isSameList = lists.begin();
    inTurn = createOneAfterAnother();
    store.setState({ failed: '', tail: 'waiting' });
    const fresh = readFromStart(scope());
    return inList(async (isWanted) => {
      try {
        const { lines, lineCount } = await fresh.read();
        if (!isWanted()) return;
        reader = fresh;
        note(lines, fresh);
        store.setState({ rows: linesNotIn([], lines), lineCount, tail: tailOf(fresh) });
      } catch (error) {
        if (!isWanted()) return;
        reader = null;
        const failed = messageForPerson(error, CALENDAR_WORDS.undatedFailed);
        // The loaded rows may belong to the previously selected views.
        store.setState({ rows: [], lineCount: null, tail: 'ended', failed });
      }
    });
  };

  const readNext = async (isWanted: () => boolean) => {
    const from = reader;
    if (!from) return;
    const { rows } = store.getState();
    let added: UndatedLine[] = [];
    try {
      // The component only asks for more when the list grows, so if a batch contains nothing new, the next one is read
      // too.
      while (added.length === 0 && from.next() !== null) {
        added = linesNotIn(rows, (await from.read()).lines);
        if (!isWanted()) return;
      }
      note(added, from);
      store.setState({ rows: [...rows, ...added], tail: tailOf(from) });
    } catch (error) {
      if (!isWanted()) return;
      if (isPlaceRefused(error)) await reload();
      else store.setState({ tail: 'failed' });
    }
  };
  const readNextAt = (tail: BatchTail) => async () => {
    if (store.getState().tail !== tail) return;
    store.setState({ tail: 'reading' });
    await inList(readNext);
  };

  return {
    store,
    reload,
    async rereadQuietly() {
      let hasFailed = false;
      await inList(async (isWanted) => {
        if (!reader) {
          if (store.getState().failed) await reload();
          hasFailed = store.getState().failed !== '';
          return;
        }
        const fresh = readFromStart(reader.scope);
        const { rows: held } = store.getState();
        try {
          const { lines, lineCount } = await fresh.read();
          let rows = linesNotIn([], lines);
          while (rows.length < held.length && fresh.next() !== null && isWanted()) {
            rows = [...rows, ...linesNotIn(rows, (await fresh.read()).lines)];
          }
          if (!isWanted()) return;
          reader = fresh;
          note(rows, fresh);
          const isReadingOn = store.getState().tail === 'reading';
          store.setState({ rows, lineCount, tail: isReadingOn ? 'reading' : tailOf(fresh) });
        } catch {
          // The loaded rows stay as they are.
          hasFailed = true;
        }
      });
      return !hasFailed;
    },
    readMore: readNextAt('more'),
    retry: readNextAt('failed'),
  };
}

type BatchReader = ReturnType<typeof createBatchReader>;

/**
 * Reads one batch after another. All batches use the views and filters of the first one, because a different selection
 * would be a different list.
 */
function createBatchReader(
  http: HttpClient,
  scope: CalendarScope,
  tellPlaces: (lines: readonly UndatedLine[]) => void,
) {
  const places = new Set<string>();
  let next: string | null = null;
  return {
    scope,
    tellPlaces,
    next: () => next,
    async read(): Promise<UndatedBatch> {
      const batch = await readUndatedBatch(http, scope, next);
      // If the site returns the same position twice, reading would never end.
      next = batch.next !== null && !places.has(batch.next) ? batch.next : null;
      if (next !== null) places.add(next);
      return batch;
    },
  };
}

const tailOf = (reader: BatchReader): BatchTail => (reader.next() === null ? 'ended' : 'more');

function linesNotIn(held: readonly UndatedLine[], lines: readonly UndatedLine[]): UndatedLine[] {
  const keys = new Set(held.map(lineKey));
  return lines.filter((line) => {
    const isNew = !keys.has(lineKey(line));
    keys.add(lineKey(line));
    return isNew;
  });
}

/** Whether the site has refused the position from which it was asked to continue. */
function isPlaceRefused(error: unknown): boolean {
  const errors = failureOf(error)?.body?.errors;
  return isRecord(errors) && 'after' in errors;
}
