/*
 * Reads the people who can be chosen as managers and shares one read among all callers. The
 * promise of that read is kept, so calls during or after it start no other. A failure drops the
 * promise, and the next call or the retry offered with the error then reads again.
 */
import type { Employee } from '@velmora/core/conversation/conversation';
import { readExternalManagerUsers } from '@velmora/core/conversation/requests/customer-requests';
import { errorMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failedRead, READING, loadedRead, type Read } from '@velmora/core/async/read';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { logError } from '@velmora/core/http/log-error';

export interface ManagerUsersState {
  /** The people who can be managers of a customer conversation. */
  users: Read<readonly Employee[]>;
  /** Reads the people once for each visit. Only repeated if that has failed. */
  ensureLoaded(): Promise<void>;
}

export type ManagerUsersStore = StoreApi<ManagerUsersState>;

export function createManagerUsersStore({ http }: { http: HttpClient }): ManagerUsersStore {
  let read: Promise<void> | null = null;
  return createStore<ManagerUsersState>()((set, get) => {
    async function load(): Promise<void> {
      set({ users: READING });
      try {
        set({ users: loadedRead(await readExternalManagerUsers(http)) });
      } catch (error) {
        logError('Error fetching manager users:', error);
        // This has to come before the retry is offered, which would otherwise get the finished
        // promise back and read nothing.
        read = null;
        const words = errorMessage(error, '讀不到可選的使用者，請再試一次。');
        set({ users: failedRead(words, () => void get().ensureLoaded()) });
      }
    }
    // The state says that it is reading from the start, although no request is sent before the
    // first call. The promise also resolves after a failure, which is told only in `users`.
    return { users: READING, ensureLoaded: () => (read ??= load()) };
  });
}
