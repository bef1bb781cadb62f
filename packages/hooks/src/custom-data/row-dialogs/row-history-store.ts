import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { restoredPartsOf } from '@velmora/core/custom-data/row-modal/row-history';
import type { RestoreAnswer } from '@velmora/core/history/history-record';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { sendBeforeRestore } from '../../live-body/send-before-restore';

export interface RowHistoryParts {
  flushEverything(): Promise<void>;
  bodyWaiting(): boolean;
  /** Why nothing can be restored now: unsent changes would be missing in the history. Null if there are none. */
  unsentLine(): string | null;
  showFreshRow(row: CustomDataRow): void;
  showRestoredBody(body: BodyDoc): void;
}

/** The dialog 版本紀錄 of a row. */
export interface RowHistoryState {
  isOpen: boolean;
  open(): void;
  close(): void;
  /** Sends unsent changes, so that they are in the list of versions. */
  beforeRead(): Promise<void>;
  /** Rejects with a message if nothing may be restored now. */
  beforeRestore(): Promise<void>;
  onRestored(answer: RestoreAnswer): void;
}
export type RowHistoryStore = StoreApi<RowHistoryState>;

export const createRowHistoryStore = (parts: RowHistoryParts): RowHistoryStore =>
  createStore<RowHistoryState>((set) => ({
    isOpen: false,
    open: () => set({ isOpen: true }),
    close: () => set({ isOpen: false }),
    beforeRead: parts.flushEverything,

    async beforeRestore() {
      await sendBeforeRestore(parts.flushEverything, parts.bodyWaiting);
      const line = parts.unsentLine();
      if (line !== null) throw new Error(line);
    },
    onRestored(answer) {
      const { row, body } = restoredPartsOf(answer);
      if (row) parts.showFreshRow(row);
      // Without a record, nothing was restored. Showing the body would then remove what a colleague has just typed.
      if (answer.record !== null && body) parts.showRestoredBody(body);
    },
  }));
