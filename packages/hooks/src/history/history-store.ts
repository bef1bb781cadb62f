import type { HistoryRecord, RestoreAnswer, WholeHistoryRecord } from '@velmora/core/history/history-record';
import { historyRequestsOver, type HistoryRequests } from '@velmora/core/history/history-requests';
import {
  beforeRestoreRefusal,
  HISTORY_UNREAD,
  RECORD_UNREAD,
  restoreRefusalReason,
} from '@velmora/core/history/history-rules';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface HistoryState {
  /** Sorted from new to old. */
  records: readonly HistoryRecord[];
  /** The selected record with its content. */
  picked: WholeHistoryRecord | null;
  /** `busy` is true while the list is being read or a restore is running. `error` is empty if there is none. */
  status: { busy: boolean; error: string };
  load(): Promise<void>;
  /** If several records are selected quickly, the last one is shown. */
  pick(id: string): Promise<void>;
  /** Returns null if the restore has failed. */
  restore(id: string): Promise<RestoreAnswer | null>;
}

export type HistoryStore = StoreApi<HistoryState>;

/** Called before a restore, for example to save unsaved changes. It can throw to prevent the restore. */
export type BeforeRestore = () => Promise<unknown>;

export interface HistoryStoreParts {
  requests: HistoryRequests;
  basePath(): string;
  /** Saves unsaved changes, so that they are in the list. */
  beforeRead?(): Promise<unknown>;
  beforeRestore?: BeforeRestore;
}

/** The 版本紀錄 of one item of any kind. */
export function createHistoryStore(parts: HistoryStoreParts): HistoryStore {
  const { requests, basePath, beforeRead, beforeRestore } = parts;
  const picks = createLatestGate();
  return createStore<HistoryState>((set, get) => {
    const begin = () => set({ status: { busy: true, error: '' } });
    const fail = (error: string) => {
      set({ status: { busy: false, error } });
      return null;
    };
    const setError = (error: string) => set({ status: { ...get().status, error } });

    /**
     * If the response of a restore was lost, the repeated request creates no new record, because the first one has done
     * it.
     */
    async function restored(id: string): Promise<RestoreAnswer> {
      const known = new Set(get().records.map((record) => record.id));
      const answer = await requests.restore(basePath(), id);
      if (answer.record) return answer;
      const records = await requests.list(basePath()).catch(() => []);
      const made = records.find((record) => record.restored_from === id && !known.has(record.id));
      return { ...answer, record: made ?? null };
    }

    return {
      records: [],
      picked: null,
      status: { busy: false, error: '' },

      async load() {
        begin();
        // If the changes cannot be saved, that is shown where they were typed.
        await beforeRead?.().catch(() => {});
        try {
          set({ records: await requests.list(basePath()), status: { busy: false, error: '' } });
        } catch {
          fail(HISTORY_UNREAD);
        }
      },

      async pick(id) {
        const isNewest = picks.begin();
        setError('');
        const picked = await requests.record(basePath(), id).catch(() => null);
        if (!isNewest()) return;
        // The site may have added newer changes to the record since the list was read, and its time is then a later one.
        const withNewTime = (record: HistoryRecord) =>
          record.id === picked?.id ? { ...record, created_at: picked.created_at } : record;
        if (picked) set({ picked, records: get().records.map(withNewTime) });
        else setError(RECORD_UNREAD);
      },

      async restore(id) {
        begin();
        try {
          await beforeRestore?.();
        } catch (error) {
          return fail(beforeRestoreRefusal(error));
        }
        try {
          const answer = await restored(id);
          void get().load();
          return answer;
        } catch (error) {
          return fail(restoreRefusalReason(error));
        }
      },
    };
  });
}

export interface HistoryInput {
  basePath: string;
  beforeRead?: HistoryStoreParts['beforeRead'];
  beforeRestore?: BeforeRestore;
  /** The view in which a row is open. */
  through?: ViewRef | null;
}

/** A store that uses the input that was last passed to `follow`. */
export function followingHistoryStore(http: HttpClient, first: HistoryInput) {
  let latest = first;
  const store = createHistoryStore({
    requests: historyRequestsOver(http, () => latest.through ?? null),
    basePath: () => latest.basePath,
    beforeRead: async () => latest.beforeRead?.(),
    beforeRestore: async () => latest.beforeRestore?.(),
  });
  return { store, follow: (next: HistoryInput) => void (latest = next) };
}
