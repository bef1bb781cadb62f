import type { SyncStatus } from '@powersync/common';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import {
  subscribeStreams,
  type StreamSource,
  type StreamSubscription,
} from '../local-chat-store/stream-subscription';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import { streamSyncedAt } from '../local-workspace-store/stream-synced-at';
import { syncedSince } from '../local-workspace-store/synced-since';
import { KeptMarkLimitReached, MOST_KEPT_MARKS, RECENT_PAGES_KEPT } from './kept-pages-of';

export const BODY_STREAMS = ['page_body_updates', 'page_body_copy'] as const;

/** How long a body stays on the device while the document app is not used. */
export const KEPT_BODY_TTL_SECONDS = 365 * 24 * 60 * 60;

export interface KeptOfflinePagesParts {
  rows: Pick<WorkspaceDatabase, 'getAll' | 'getOptional' | 'get' | 'execute' | 'writeTransaction'>;
  streams: StreamSource & Pick<WorkspaceDatabase, 'currentStatus' | 'waitForStatus'>;
  now(): Date;
  connectedAt(): Date | null;
  /**
   * Returns true after the person's rows were cleared. Nothing may be stored after that, because the next person
   * would find it.
   */
  isCleared(): boolean;
}

export interface KeptOfflinePages {
  /** Never rejects. */
  start(): Promise<void>;
  opened(pageId: string): Promise<void>;
  /** Settles when the body of a stored page was synced over the current connection, or when `signal` is aborted. */
  waitForBody(pageId: string, signal?: AbortSignal): Promise<void>;
  syncConnected(): boolean;
  isMarked(pageId: string): Promise<boolean>;
  /** Rejects with `KeptMarkLimitReached` if there are too many marks. */
  setMarked(pageId: string, marked: boolean): Promise<void>;
  /** Ends the subscriptions. The bodies stay on the device. */
  stop(): void;
}

/** Keeps a subscription to the body of each page that is stored on this device for offline use. */
export function createKeptOfflinePages(parts: KeptOfflinePagesParts): KeptOfflinePages {
  const { rows, streams, now, connectedAt, isCleared } = parts;
  const held = new Map<string, StreamSubscription>();
  const inTurn = createOneAfterAnother();
  let isStopped = false;

  const change = (work: () => Promise<void>) => inTurn(() => (isCleared() ? undefined : work()));

  async function updateSubscriptions(): Promise<void> {
    const marks = await rows.getAll<{ page_id: string }>(
      "SELECT page_id FROM kept_offline_marks WHERE typeof(page_id) = 'text'",
    );
    const recent = await rows.getAll<{ page_id: string }>(
      `SELECT page_id FROM recent_pages
       WHERE typeof(page_id) = 'text' AND typeof(opened_at) = 'text' ORDER BY opened_at DESC`,
    );
    const kept = [...marks, ...recent.slice(0, RECENT_PAGES_KEPT)];
    const keptIds = [...new Set(kept.map(({ page_id }) => page_id))];
    const olderRecentIds = recent.slice(RECENT_PAGES_KEPT).map(({ page_id }) => page_id);
    for (const id of olderRecentIds) await rows.execute('DELETE FROM recent_pages WHERE id = ?', [id]);
    if (isStopped || isCleared()) return;

    const holds = await Promise.allSettled(keptIds.filter((id) => !held.has(id)).map(hold));
    for (const id of new Set([...held.keys(), ...olderRecentIds])) if (!keptIds.includes(id)) await evict(id);
    const failure = holds.find((outcome) => outcome.status === 'rejected');
    if (failure) throw failure.reason;
  }

  async function hold(pageId: string): Promise<void> {
    const subscription = await subscribeStreams(
      streams,
      BODY_STREAMS,
      { page_id: pageId },
      { ttl: KEPT_BODY_TTL_SECONDS },
    );
    if (isStopped) subscription.unsubscribe();
    else held.set(pageId, subscription);
  }

  async function evict(pageId: string): Promise<void> {
    held.get(pageId)?.unsubscribe();
    held.delete(pageId);
    // Otherwise, the streams would continue for their whole time to live.
    await Promise.all(
      BODY_STREAMS.map((name) => streams.syncStream(name, { page_id: pageId }).unsubscribeAll()),
    );
  }

  const record = (table: string, timeColumn: string, pageId: string) =>
    rows.writeTransaction(async (transaction) => {
      await transaction.execute(`DELETE FROM ${table} WHERE id = ?`, [pageId]);
      await transaction.execute(`INSERT INTO ${table} (id, page_id, ${timeColumn}) VALUES (?, ?, ?)`, [
        pageId,
        pageId,
        now().toISOString(),
      ]);
    });

  async function mark(pageId: string): Promise<void> {
    const { others } = await rows.get<{ others: number }>(
      `SELECT count(*) AS others FROM kept_offline_marks
       WHERE page_id <> ? AND page_id IN (SELECT id FROM document_pages)`,
      [pageId],
    );
    if (others >= MOST_KEPT_MARKS) throw new KeptMarkLimitReached();
    await record('kept_offline_marks', 'marked_at', pageId);
  }

  const hasSynced = (status: SyncStatus, pageId: string) =>
    status.connected &&
    BODY_STREAMS.every((name) =>
      syncedSince(streamSyncedAt(status, name, { page_id: pageId }), connectedAt()),
    );

  return {
    start: () =>
      change(updateSubscriptions).catch((error: unknown) =>
        console.warn('[document] the Kept Offline Pages did not start:', error),
      ),

    opened: (pageId) =>
      change(async () => {
        await record('recent_pages', 'opened_at', pageId);
        // The new subscription begins before the old one ends, so that the body is never deleted from the device in
        // between.
        const old = held.get(pageId);
        held.delete(pageId);
        await updateSubscriptions().finally(() => old?.unsubscribe());
      }),

    async waitForBody(pageId, signal) {
      if (held.has(pageId)) await streams.waitForStatus((status) => hasSynced(status, pageId), signal);
    },

    syncConnected: () => streams.currentStatus.connected,

    isMarked: async (pageId) =>
      (await rows.getOptional('SELECT id FROM kept_offline_marks WHERE id = ?', [pageId])) !== null,

    setMarked: (pageId, marked) =>
      change(async () => {
        if (marked) await mark(pageId);
        else await rows.execute('DELETE FROM kept_offline_marks WHERE id = ?', [pageId]);
        await updateSubscriptions();
      }),

    stop() {
      isStopped = true;
      for (const subscription of held.values()) subscription.unsubscribe();
      held.clear();
    },
  };
}
