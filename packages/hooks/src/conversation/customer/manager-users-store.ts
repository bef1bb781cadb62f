import type { Employee } from '@velmora/core/conversation/conversation';
import { readExternalManagerUsers } from '@velmora/core/conversation/requests/customer-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface ManagerUsersState {
  /** The people that a customer conversation can be assigned to. */
  users: readonly Employee[];
  /** Until the site has responded, an empty `users` does not mean that there is nobody. */
  isRead: boolean;
  /** Asks the site once for the visit, even if that read fails. */
  ensureLoaded(): Promise<void>;
}

export type ManagerUsersStore = StoreApi<ManagerUsersState>;

export function createManagerUsersStore({ http }: { http: HttpClient }): ManagerUsersStore {
  let read: Promise<void> | undefined;
  return createStore<ManagerUsersState>()((set) => ({
    users: [],
    isRead: false,
    ensureLoaded: () =>
      (read ??= readExternalManagerUsers(http).then((users) => set({ users, isRead: true }))),
  }));
}
