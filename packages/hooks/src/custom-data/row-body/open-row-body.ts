import {
  isRefusal,
  updatesNotIn,
  type HeldUpdates,
  type RowUpdateLogAnswer,
} from '@velmora/core/custom-data/row/row-body-requests';
import {
  ROW_BODY_COPY_MAX_CHARACTERS,
  rowBodyCopySize,
  sameKnownBodiesMark,
  UNKNOWN_BODIES_MARK,
  type BodiesMark,
  type RowBodyCopy,
} from '@velmora/core/custom-data/row-body-copy';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { LoadedBody } from '@velmora/core/document/loaded-body';
import { holdsABody } from '@velmora/core/document/seed-rules';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { RowBodyCache } from '@velmora/sync/custom-table/row-body-cache';

export interface OpenRowBodyOptions {
  cache: RowBodyCache;
  personId: string;
  rowId: string;
  tableId: string;
  /** Reads all updates from the site, or only those that are newer than `held`. */
  read(held?: HeldUpdates): Promise<RowUpdateLogAnswer>;
  draw(updates: readonly string[]): void;
  hasGap(): boolean;
  timers?: Pick<Timers, 'after'>;
}

export interface OpenedRowBody {
  loaded: LoadedBody;
  /** Requests from the site the updates that are missing in the copy, and returns all. */
  readSite(): Promise<LoadedBody>;
  /** Calls `apply` with the updates of later reads. */
  follow(apply: (payload: string) => void): () => void;
  /** Must be called with each update that this window has saved or received. */
  add(payload: string): void;
}

/**
 * Typing in any row changes the mark of its whole table again and again, so the updates are only read after this pause.
 */
const MARK_PAUSE_MS = 3000;

/**
 * Opens the body of a row from the copy on the device, and requests only the missing updates from the site. After that,
 * the copy is kept up to date. The change mark of the table tells whether a request is necessary.
 */
export async function openRowBody(options: OpenRowBodyOptions): Promise<OpenedRowBody> {
  const { cache, personId, rowId, tableId, read, hasGap, timers = systemTimers } = options;
  const storeInTurn = createOneAfterAnother();
  const readInTurn = createOneAfterAnother();
  let applyUpdates = options.draw;
  /** If the copy had to be deleted, no new one is stored until the row is opened again. */
  let keepsCopy = true;
  let copy = await cache.read(personId, rowId).catch((error: unknown) => {
    warn("the copy of the row's body could not be read", error);
    return null;
  });

  function store(step: () => Promise<void>, failed: string): void {
    storeInTurn(step).catch((error: unknown) => warn(`the copy of the row's body was not ${failed}`, error));
  }

  function forget(): void {
    keepsCopy = false;
    copy = null;
    store(() => cache.forget(personId, rowId), 'deleted');
  }

  const markNow = () =>
    cache.mark(personId, tableId).catch((error: unknown): BodiesMark => {
      warn("the table's bodies mark could not be read", error);
      return UNKNOWN_BODIES_MARK;
    });

  async function readNewUpdates(): Promise<LoadedBody> {
    // The mark is read first. If something changes during the read, the mark changes again, and the copy does not count
    // as current.
    const mark = await markNow();
    const held =
      copy && copy.lastId !== null ? { after: copy.lastId, count: copy.updates.length } : undefined;
    const answer = await read(held).catch((error: unknown) => {
      if (isRefusal(error)) forget();
      throw error;
    });

    const before = copy;
    const hasOnlyNew = before !== null && held !== undefined && answer.after === held.after;
    const updates = hasOnlyNew ? [...before.updates, ...answer.updates] : answer.updates;
    const extra = updatesNotIn(before?.extra ?? [], answer.updates);
    keep({ tableId, updates, lastId: answer.lastId ?? null, extra, content: answer.content, mark }, answer);
    applyUpdates(before ? updatesNotIn(answer.updates, updatesOf(before)) : answer.updates);
    return { ...answer, updates: [...updates, ...extra] };
  }

  function keep(next: RowBodyCopy, { lastId, bodyWrittenOutside }: RowUpdateLogAnswer): void {
    if (!keepsCopy) return;
    if (lastId === undefined || bodyWrittenOutside || rowBodyCopySize(next) > ROW_BODY_COPY_MAX_CHARACTERS)
      return forget();
    copy = next;
    store(() => cache.write(personId, rowId, next), 'kept');
  }

  async function load(): Promise<LoadedBody> {
    if (!copy) return readInTurn(readNewUpdates);
    const onDevice = loadedFrom(copy);
    options.draw(onDevice.updates);
    const isCurrent = copy.tableId === tableId && sameKnownBodiesMark(copy.mark, await markNow());
    if (isCurrent && !leadsToAWrite(onDevice) && !hasGap()) return onDevice;
    try {
      return await readInTurn(readNewUpdates);
    } catch (error) {
      if (isRefusal(error) || onDevice.updates.length === 0) throw error;
      warn("the later updates of the row's body were not read, so the body is the device's copy", error);
      return { ...onDevice, standsIn: true };
    }
  }

  function follow(apply: (payload: string) => void): () => void {
    let cancelPause: (() => void) | null = null;
    let isStopped = false;
    applyUpdates = (updates) => updates.forEach(apply);

    async function catchUp(): Promise<void> {
      cancelPause = null;
      await readInTurn(readNewUpdates).catch((error: unknown) =>
        warn("the later updates of the row's body were not read", error),
      );
    }

    function markChanged(mark: BodiesMark): void {
      if (!isStopped && copy && mark.known && !sameKnownBodiesMark(mark, copy.mark))
        cancelPause ??= timers.after(MARK_PAUSE_MS, () => void catchUp());
    }

    const stopWatching = cache.watchMark(personId, tableId, markChanged);
    void markNow().then(markChanged);
    return () => {
      isStopped = true;
      stopWatching();
      cancelPause?.();
      applyUpdates = () => {};
    };
  }

  return {
    loaded: await load(),
    readSite: () => readInTurn(readNewUpdates),
    follow,
    add(payload) {
      if (!copy || updatesOf(copy).includes(payload)) return;
      copy = { ...copy, extra: [...copy.extra, payload] };
      store(() => cache.append(personId, rowId, payload), 'added to');
    },
  };
}

const updatesOf = ({ updates, extra }: RowBodyCopy) => [...updates, ...extra];

const loadedFrom = (copy: RowBodyCopy): LoadedBody => ({
  updates: updatesOf(copy),
  content: copy.content as BodyDoc | null,
  bodyWrittenOutside: false,
});

/**
 * If a body has content but no updates, a window writes its first updates. The device may be out of date, so this must
 * not be decided from the copy.
 */
const leadsToAWrite = ({ updates, content }: LoadedBody) => updates.length === 0 && holdsABody(content);

const warn = (message: string, error: unknown) => console.warn(`[row body] ${message}`, error);
