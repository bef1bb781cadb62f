import { createStore, type StoreApi } from 'zustand/vanilla';

/** Whether an item uses the Grant List of another one, as its 權限 tab shows it. */
export interface FollowState<Fields> {
  /** The value that the person has chosen. Null if they have not changed the switch. */
  chosen: boolean | null;
  /** The values from the site. Null until they were read. */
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
