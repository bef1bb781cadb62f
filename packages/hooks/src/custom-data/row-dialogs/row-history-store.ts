import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { StoreApi } from 'zustand/vanilla';

/** The response to a restore. */
export interface RestoredRow {
  row?: CustomDataRow | null | undefined;
  /** Null when there was nothing to restore. */
  record: unknown;
  body?: BodyDoc | null | undefined;
}

/** 版本紀錄. */
export interface RowHistoryState {
  isOpen: boolean;
  open(): Promise<void>;
  close(): void;
  /** Rejects with the words to show when the restore must not be sent. */
  beforeRestore(): Promise<void>;
  onRestored(answer: RestoredRow): void;
}
export type RowHistoryStore = StoreApi<RowHistoryState>;
