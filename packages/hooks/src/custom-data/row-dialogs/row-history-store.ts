import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { sendBeforeRestore } from '../../live-body/send-before-restore';

/** The response to a restore. */
export interface RestoredRow {
  row: CustomDataRow | null;
  /** Null when there was nothing to restore. */
  record: unknown;
  body: BodyDoc | null;
}

export interface RowHistoryEnvironment {
  flushEverything(): Promise<void>;
  bodyWaiting(): boolean;
  /** Why nothing may be restored now: what the site does not hold would be in no record. */
  unsentLine(): string | null;
  showFreshRow(row: CustomDataRow): void;
  landRestoredBody(body: BodyDoc): BodyDoc | null;
  confirmBody(json: BodyDoc): void;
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

export const createRowHistoryStore = (environment: RowHistoryEnvironment): RowHistoryStore =>
  createStore<RowHistoryState>((set) => ({
    isOpen: false,
    async open() {
      // The list that the dialog reads holds the box's last words then.
      await environment.flushEverything();
      set({ isOpen: true });
    },
    close: () => set({ isOpen: false }),

    async beforeRestore() {
      await sendBeforeRestore(environment.flushEverything, environment.bodyWaiting);
      const line = environment.unsentLine();
      if (line !== null) throw new Error(line);
    },
    onRestored({ row, record, body }) {
      if (row) environment.showFreshRow(row);
      if (record === null || !body) return;
      const landed = environment.landRestoredBody(body);
      if (landed) environment.confirmBody(landed);
    },
  }));
