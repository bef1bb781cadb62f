import type { StoreApi } from 'zustand/vanilla';

/** 分享與權限. */
export interface RowShareBoxState {
  isOpen: boolean;
  open(): void;
  close(): void;
  /** Something was saved in the box. */
  onChanged(): Promise<void>;
}
export type RowShareBoxStore = StoreApi<RowShareBoxState>;
