import type { StoreApi } from 'zustand/vanilla';

/** 更換資料表. */
export interface RowTableChange {
  store: StoreApi<{
    /** The table picker is open. */
    open: boolean;
    /** The row is on its way to another table. */
    busy: boolean;
  }>;
  start(): void;
  close(): void;
  change(nextId: string): Promise<void>;
}
