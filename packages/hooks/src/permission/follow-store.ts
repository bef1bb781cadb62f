import { createStore, type StoreApi } from 'zustand/vanilla';

/** Whether a thing follows another's Grant List, as its 權限 tab shows it. */
export interface FollowState<Fields> {
  /** What the reader set on the switch. Null until they turn it. */
  chosen: boolean | null;
  /** What the permission read says of it. Null until it is read. */
  fields: Fields | null;
  setFields(fields: Fields): void;
  choose(next: boolean, mayChange: boolean): void;
}

export type FollowStore<Fields> = StoreApi<FollowState<Fields>>;

export const createFollowStore = <Fields>(): FollowStore<Fields> =>
  createStore<FollowState<Fields>>()((set) => ({
    chosen: null,
    fields: null,
    setFields: (fields) => set({ fields }),
    choose(chosen, mayChange) {
      if (mayChange) set({ chosen });
    },
  }));
