import type { StoreApi } from 'zustand/vanilla';

export interface RowConvertPick {
  /** Null for the top level. */
  parentId: string | null;
  deleteRow: boolean;
}

/** 轉為文件. */
export interface RowConvertState {
  open: boolean;
  busy: boolean;
  /** The words of the last failure. */
  error: string | null;
  start(): void;
  close(): void;
  convert(pick: RowConvertPick): Promise<void>;
}
export type RowConvertStore = StoreApi<RowConvertState>;
