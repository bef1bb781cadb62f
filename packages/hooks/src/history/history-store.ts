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
  /** Newest first. */
  records: readonly HistoryRecord[];
  /** The record last read whole. */
  picked: WholeHistoryRecord | null;
  /** `busy`: the list is being read, or a restore is out. `error` is empty when there is none. */
  status: { busy: boolean; error: string };
  load(): Promise<void>;
  /** The newest pick wins. */
  pick(id: string): Promise<void>;
  /** Returns null when the restore did not land. */
  restore(id: string): Promise<RestoreAnswer | null>;
}

export type HistoryStore = StoreApi<HistoryState>;

/** The host's step before a restore, such as sending what it has not saved yet. It throws to refuse. */
export type BeforeRestore = () => Promise<unknown>;

export interface HistoryStoreParts {
  requests: HistoryRequests;
  basePath(): string;
  /** Sends what the screen holds unsent, so that the list has it. */
  beforeRead?(): Promise<unknown>;
  beforeRestore?: BeforeRestore;
}

/** The 版本紀錄 of one thing, of any kind. */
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

    /** A request whose response was lost is sent again, and then names no record: the first one has made it. */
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
        // What cannot be sent is told where it was typed.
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
        if (picked) set({ picked });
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

/** A history store that sends each request with the input last handed to `follow`. */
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
