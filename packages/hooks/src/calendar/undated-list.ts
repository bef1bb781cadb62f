import {
  readUndatedBatch,
  type CalendarScope,
  type UndatedBatch,
  type UndatedLine,
} from '@velmora/core/calendar/calendar-requests';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import type { BatchTail } from '@velmora/core/custom-data/rows-list/batch-tail';
import { readFailureLine } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf } from '@velmora/core/http/request-failures';
import { isRecord } from '@velmora/core/value/is-record';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { SeenRows } from './seen-rows';

export interface UndatedListState {
  rows: readonly UndatedLine[];
  /** How many lines the whole list has. Null until the first batch answers, and after it failed. */
  lineCount: number | null;
  /** Why the first batch failed, else empty. */
  failed: string;
  tail: BatchTail;
}

/** The rows that have no date yet, read a batch at a time. */
export interface UndatedList {
  store: StoreApi<UndatedListState>;
  /** Reads the first batch, with what the calendar is read with now. */
  reload(): Promise<void>;
  /** Reads the lines in hand again, without moving them. */
  rereadQuietly(): Promise<void>;
  readMore(): Promise<void>;
  /** After a later batch failed. */
  retry(): Promise<void>;
}

export interface UndatedListParts {
  http: HttpClient;
  /** What a read that starts now asks for. */
  scope(): CalendarScope;
  seenRows: SeenRows;
}

/** A row without a start in two views is two lines. */
export const lineKey = ({ id, viewId }: UndatedLine): string => `${viewId}:${id}`;

export function createUndatedList({ http, scope, seenRows }: UndatedListParts): UndatedList {
  const store = createStore<UndatedListState>(() => ({
    rows: [],
    lineCount: null,
    failed: '',
    tail: 'ended',
  }));
  const lists = createLatestGate();
  /** True until the list is read anew from its first batch. */
  let isSameList = lists.begin();
  /** Reads of the same list run one after another: of two at once, one would lose the lines of the other. */
  let inTurn = createOneAfterAnother();
  /** Null until a first batch has answered. */
  let reader: BatchReader | null = null;

  const inList = (read: (isWanted: () => boolean) => Promise<void>) => {
    const isWanted = isSameList;
    return inTurn(async () => {
      if (isWanted()) await read(isWanted);
    });
  };
  const note = (lines: readonly UndatedLine[], { rowState }: CalendarScope) =>
    seenRows.note(
      rowState,
      lines.map(({ id, title }) => ({ rowId: id, title })),
    );

  const reload = () => {
    isSameList = lists.begin();
    inTurn = createOneAfterAnother();
    store.setState({ failed: '', tail: 'waiting' });
    const fresh = createBatchReader(http, scope());
    return inList(async (isWanted) => {
      try {
        const { lines, lineCount } = await fresh.read();
        if (!isWanted()) return;
        reader = fresh;
        note(lines, fresh.scope);
        store.setState({ rows: linesNotIn([], lines), lineCount, tail: tailOf(fresh) });
      } catch (error) {
        if (!isWanted()) return;
        reader = null;
        const failed = readFailureLine(error, CALENDAR_WORDS.undatedFailed);
        // The lines in hand may belong to views that were picked before.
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
      // The screen asks for more when the list has grown, so a batch that brings nothing new is not left at that.
      while (added.length === 0 && from.next() !== null) {
        added = linesNotIn(rows, (await from.read()).lines);
        if (!isWanted()) return;
      }
      note(added, from.scope);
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
    rereadQuietly: () =>
      inList(async (isWanted) => {
        if (!reader) return;
        const fresh = createBatchReader(http, reader.scope);
        const { rows: held } = store.getState();
        try {
          const { lines, lineCount } = await fresh.read();
          let rows = linesNotIn([], lines);
          while (rows.length < held.length && fresh.next() !== null && isWanted()) {
            rows = [...rows, ...linesNotIn(rows, (await fresh.read()).lines)];
          }
          if (!isWanted()) return;
          reader = fresh;
          note(rows, fresh.scope);
          const isReadingOn = store.getState().tail === 'reading';
          store.setState({ rows, lineCount, tail: isReadingOn ? 'reading' : tailOf(fresh) });
        } catch {
          // The lines in hand stay as they were.
        }
      }),
    readMore: readNextAt('more'),
    retry: readNextAt('failed'),
  };
}

type BatchReader = ReturnType<typeof createBatchReader>;

/** Reads batch after batch, all with the scope of the first: views that were picked since have a list of their own. */
function createBatchReader(http: HttpClient, scope: CalendarScope) {
  const places = new Set<string>();
  let next: string | null = null;
  return {
    scope,
    next: () => next,
    async read(): Promise<UndatedBatch> {
      const batch = await readUndatedBatch(http, scope, next);
      // A site that names a place for a second time would be asked for ever.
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

/** The site does not know the place after which it was asked to read on. */
function isPlaceRefused(error: unknown): boolean {
  const errors = failureOf(error)?.body?.errors;
  return isRecord(errors) && 'after' in errors;
}
