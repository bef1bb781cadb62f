import { failureOf } from '@velmora/core/http/request-failures';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { watchBackOnline } from '@velmora/core/platform/watch-back-online';
import type { KeptRecord, KeptViewKind, KeptViewName, KeptViews } from '../kept-views';
import {
  createKeptViewStore,
  keptViewKey,
  type KeptViewListInfo,
  type KeptViewDatabase,
  type CopyState,
} from './kept-view-store';
import { keyOf, nextKeptViewRefresh } from './next-kept-view-refresh';

/** The highest number of stored views, for all kinds together. */
export const KEPT_RECENT_VIEW_COUNT = 10;
export const ROW_BATCH = 100;
const COPY_LIFETIME_MS = 30 * 24 * 60 * 60 * 1000;

/** One view as it was just read from the site. */
export interface KeptViewRead {
  view: KeptRecord;
  table: KeptRecord;
  rows: KeptRecord[];
  rowCount: number;
  complete: boolean;
  viewListInfo: KeptViewListInfo;
  extras?: KeptRecord;
}

export interface KeptViewReader {
  /** Rejects with `KeptViewNotListed` if the person may no longer open the view. */
  read(viewId: string): Promise<KeptViewRead>;
}

export class KeptViewNotListed extends Error {
  override readonly name = 'KeptViewNotListed';
  readonly kind: KeptViewKind;
  readonly viewId: string;

  constructor(kind: KeptViewKind, viewId: string) {
    super(`The site lists no ${kind} view ${viewId}.`);
    this.kind = kind;
    this.viewId = viewId;
  }
}

export interface KeptViewsParts {
  database: KeptViewDatabase;
  readers: Partial<Record<KeptViewKind, KeptViewReader>>;
  now(): number;
  connectivity?: Pick<Connectivity, 'isOnline' | 'subscribe'>;
}

export interface KeptViewKeeper extends KeptViews {
  start(): void;
  /** Stops permanently. A running read does not store anything any more. */
  stop(): void;
  /** Settles when nothing is being read or written. */
  settled(): Promise<void>;
}

const isRefusal = (error: unknown): boolean =>
  error instanceof KeptViewNotListed || [403, 404].includes(failureOf(error)?.status ?? 0);

/**
 * Stores the first rows of the most recently opened views for offline use. Reads of views and writes run one after
 * another. A view is read when it is opened and when a screen has read it again, never at regular times.
 */
export function createKeptViews(parts: KeptViewsParts): KeptViewKeeper {
  const { readers, now, connectivity = ALWAYS_ONLINE } = parts;
  const store = createKeptViewStore(parts.database);
  const attempts = new Map<string, number>();
  // The keys of views that are still to be read, because they were opened or because a screen has read them again.
  const openedKeys = new Set<string>();
  const rereadKeys = new Set<string>();
  const screens = new Set<KeptViewName[]>();
  const inTurn = createOneAfterAnother();
  let lastWork: Promise<unknown> = Promise.resolve();
  let started = false;
  let stopped = false;
  let stopBackOnline = () => {};
  let rounds: Promise<void> | null = null;
  let startAgain = false;

  const isPaused = () => stopped || !connectivity.isOnline();
  const queue = (work: () => Promise<void>): Promise<void> => {
    const done = inTurn(work);
    lastWork = done;
    return done;
  };
  /** For work whose failure only means that there is no copy. The error is logged, and the caller is not told. */
  const queueQuietly = (errorText: string, work: () => Promise<void>): void =>
    void queue(work).catch((error: unknown) => console.warn(`[sync] ${errorText}:`, error));

  async function deleteView(view: KeptViewName): Promise<void> {
    await store.deleteView(view.kind, view.viewId);
    attempts.delete(keyOf(view));
  }

  async function dropOlderRecents(): Promise<void> {
    for (const view of (await store.readRecents()).slice(KEPT_RECENT_VIEW_COUNT)) {
      await deleteView(view);
      openedKeys.delete(keyOf(view));
      rereadKeys.delete(keyOf(view));
    }
  }

  /**
   * Deletes expired copies, and reads the views that were opened or that a screen has read again. A call while this is
   * running makes it check all views again afterwards.
   */
  function startRounds(): void {
    if (stopped) return;
    if (rounds) startAgain = true;
    else rounds = runRounds();
  }

  async function runRounds(): Promise<void> {
    try {
      do {
        startAgain = false;
        while (await round());
      } while (startAgain && !stopped);
    } catch (error) {
      console.warn('[sync] the Kept View Copies were not brought up to date:', error);
    } finally {
      rounds = null;
    }
  }

  /** Returns whether a view was read. If so, there may be another one. */
  async function round(): Promise<boolean> {
    const [recents, copies] = await Promise.all([store.readRecents(), store.readCopyStates()]);
    if (stopped) return false;
    const kept = recents.filter(({ kind }) => readers[kind]);
    const keptKeys = new Set(kept.map(keyOf));
    for (const keys of [openedKeys, rereadKeys])
      for (const key of keys) if (!keptKeys.has(key)) keys.delete(key);

    if (started) {
      const isExpired = ({ readAt }: CopyState) => now() - Date.parse(readAt) > COPY_LIFETIME_MS;
      for (const copy of copies.filter(isExpired)) await queue(() => deleteView(copy));
    }
    const next = nextKeptViewRefresh({
      recent: started ? kept : kept.filter((view) => openedKeys.has(keyOf(view))),
      copies,
      onScreen: [...screens].flat(),
      attempts,
      openedKeys,
      rereadKeys,
    });
    if (!next || isPaused()) return false;
    await queue(() => readView(next));
    return true;
  }

  async function readView(name: KeptViewName): Promise<void> {
    const { kind, viewId } = name;
    const reader = readers[kind];
    if (!reader || isPaused() || !(await store.isRecent(kind, viewId))) return;
    openedKeys.delete(keyOf(name));
    rereadKeys.delete(keyOf(name));
    attempts.set(keyOf(name), now());
    try {
      const { rows, viewListInfo, extras = {}, ...read } = await reader.read(viewId);
      if (stopped) return;
      const readAt = new Date(now()).toISOString();
      await store.replaceCopy({ copy: { kind, viewId, readAt, extras, ...read }, rows, viewListInfo });
    } catch (error) {
      if (stopped) return;
      if (!isRefusal(error))
        return console.warn(`[sync] the Kept View Copy of the ${kind} view ${viewId} was not read:`, error);
      try {
        await deleteView(name);
      } catch (fault) {
        console.warn(`[sync] the refused ${kind} view ${viewId} was not deleted:`, fault);
      }
    }
  }

  return {
    readCopies: store.readCopies,
    readCopy: store.readCopy,
    readRows: store.readRows,
    readRow: store.readRow,
    readViewListInfo: store.readViewListInfo,
    readEvents: store.readEvents,
    readUndatedLines: store.readUndatedLines,

    onScreen(views) {
      const list = [...views];
      screens.add(list);
      startRounds();
      return () => void screens.delete(list);
    },

    rereadEnded(views) {
      for (const view of views) rereadKeys.add(keyOf(view));
      startRounds();
    },

    opened(kind, viewId) {
      queueQuietly(`the opening of the ${kind} view ${viewId} was not recorded`, async () => {
        if (!readers[kind] || isPaused()) return;
        try {
          await store.writeRecent(kind, viewId, new Date(now()).toISOString());
          await dropOlderRecents();
          openedKeys.add(keptViewKey(kind, viewId));
        } finally {
          startRounds();
        }
      });
    },

    listed(kind, viewIds) {
      queueQuietly(`the ${kind} views the site no longer lists were not deleted`, async () => {
        if (isPaused()) return;
        const held = await Promise.all([store.readRecents(), store.readCopyStates()]);
        const gone = new Set(
          held
            .flat()
            .flatMap((view) => (view.kind === kind && !viewIds.includes(view.viewId) ? view.viewId : [])),
        );
        for (const viewId of gone) await deleteView({ kind, viewId });
      });
    },

    start() {
      if (started || stopped) return;
      started = true;
      stopBackOnline = watchBackOnline(connectivity, () => startRounds());
      queueQuietly('the Kept View Copies of an older build were not brought to one Row Batch', async () => {
        try {
          if (!stopped) await store.keepRecentFirstBatches(KEPT_RECENT_VIEW_COUNT, ROW_BATCH);
        } finally {
          startRounds();
        }
      });
    },

    stop() {
      stopped = true;
      stopBackOnline();
      screens.clear();
    },

    async settled() {
      for (let work: unknown; rounds || work !== lastWork;) {
        work = lastWork;
        await Promise.allSettled([rounds, work]);
      }
    },
  };
}
