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
  let responses = 0;

  return createStore<NotificationsState>()((set, get) => {
    /**
     * If the list was read or another notification marked during the request for the mark, nobody knows which of the two
     * responses is newer: the list may lack the mark, or have a notification that arrived after it. If the last read has
     * failed, its error message is shown instead of the list. In both cases, the list is read again.
     */
    function readAnewIfNeeded(responsesBefore: number): void {
      if (readsUnderWay > 0 || responses !== responsesBefore || get().why) void get().load();
      responses += 1;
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
        responses += 1;
        if (isNewest()) set(answer);
      },

      async markRead(id) {
        if (!get().rows.some((row) => row.id === id && !row.read)) return;
        const responsesBefore = responses;
        try {
          const unread = await requests.markNotificationRead(id);
          set(({ rows }) => ({
            unread,
            rows: rows.map((row) => (row.id === id ? { ...row, read: true } : row)),
          }));
          readAnewIfNeeded(responsesBefore);
        } catch (error) {
          await markFailed(error, '沒辦法標記已讀。');
        }
      },

      async markAllRead() {
        const responsesBefore = responses;
        try {
          const unread = await requests.markAllNotificationsRead();
          set(({ rows }) => ({ unread, rows: rows.map((row) => ({ ...row, read: true })) }));
          readAnewIfNeeded(responsesBefore);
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
