import { errorMessage } from '@velmora/core/http/failure-lines';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import type {
  NotificationRequests,
  NotificationRow,
} from '@velmora/core/web/notification/notification-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface NotificationsState {
  rows: NotificationRow[];
  /** False until the notifications were read for the first time. */
  isRead: boolean;
  unread: number;
  /** The last error message, or an empty text. */
  why: string;
  load(): Promise<void>;
  markRead(id: string): Promise<void>;
  markAllRead(): Promise<void>;
  reset(): void;
}

const EMPTY = { rows: [], isRead: false, unread: 0, why: '' };

/** The notifications behind the bell. */
export function createNotificationsStore(requests: NotificationRequests): StoreApi<NotificationsState> {
  // A reset also calls `begin`, so that the response to an earlier read is ignored.
  const reads = createLatestGate();
  let readsUnderWay = 0;

  return createStore<NotificationsState>()((set, get) => {
    /**
     * If the list is being read, its response may be from before the mark and would revert it. If the last read has
     * failed, its error message is shown instead of the list. In both cases, the list is read again.
     */
    function readAnewIfNeeded(): void {
      if (readsUnderWay > 0 || get().why) void get().load();
    }

    /** If no response came, the list is read again, because it shows whether the site has marked the notices. */
    async function markFailed(error: unknown, words: string): Promise<void> {
      if (mayHaveBeenDone(error)) await get().load();
      else set({ why: errorMessage(error, words) });
    }

    return {
      ...EMPTY,

      async load() {
        const isNewest = reads.begin();
        readsUnderWay += 1;
        let answer: Partial<NotificationsState>;
        try {
          const { data, unread } = await requests.fetchNotifications();
          answer = { rows: data, isRead: true, unread, why: '' };
        } catch (error) {
          answer = { why: errorMessage(error, '讀不到通知。') };
        }
        readsUnderWay -= 1;
        if (isNewest()) set(answer);
      },

      async markRead(id) {
        if (!get().rows.some((row) => row.id === id && !row.read)) return;
        try {
          const unread = await requests.markNotificationRead(id);
          set(({ rows }) => ({
            unread,
            rows: rows.map((row) => (row.id === id ? { ...row, read: true } : row)),
          }));
          readAnewIfNeeded();
        } catch (error) {
          await markFailed(error, '沒辦法標記已讀。');
        }
      },

      async markAllRead() {
        try {
          const unread = await requests.markAllNotificationsRead();
          set(({ rows }) => ({ unread, rows: rows.map((row) => ({ ...row, read: true })) }));
          readAnewIfNeeded();
        } catch (error) {
          await markFailed(error, '沒辦法全部標記已讀。');
        }
      },

      reset() {
        reads.begin();
        set(EMPTY);
      },
    };
  });
}
