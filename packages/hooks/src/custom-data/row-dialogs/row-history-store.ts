import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { restoredPartsOf } from '@velmora/core/custom-data/row-modal/row-history';
import type { RestoreAnswer } from '@velmora/core/history/history-record';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { sendBeforeRestore } from '../../live-body/send-before-restore';

export interface RowHistoryEnvironment {
  flushEverything(): Promise<void>;
  bodyWaiting(): boolean;
  /** Why nothing may be restored now: what the site does not hold would be in no record. */
  unsentLine(): string | null;
  showFreshRow(row: CustomDataRow): void;
  landRestoredBody(body: BodyDoc): void;
}

/** 版本紀錄. */
export interface RowHistoryState {
  isOpen: boolean;
  open(): void;
  close(): void;
  /** Sends unsent words, so that the list of versions holds them. */
  beforeRead(): Promise<void>;
  /** Rejects with the words to show when the restore must not be sent. */
  beforeRestore(): Promise<void>;
  onRestored(answer: RestoreAnswer): void;
}
export type RowHistoryStore = StoreApi<RowHistoryState>;

export const createRowHistoryStore = (environment: RowHistoryEnvironment): RowHistoryStore =>
  createStore<RowHistoryState>((set) => ({
    isOpen: false,
    open: () => set({ isOpen: true }),
    close: () => set({ isOpen: false }),
    beforeRead: environment.flushEverything,

    async beforeRestore() {
      await sendBeforeRestore(environment.flushEverything, environment.bodyWaiting);
      const line = environment.unsentLine();
      if (line !== null) throw new Error(line);
    },
    onRestored(answer) {
      const { row, body } = restoredPartsOf(answer);
      if (row) environment.showFreshRow(row);
      // Without a record there was nothing to restore, and a landed body would wipe out what a colleague just typed.
      if (answer.record !== null && body) environment.landRestoredBody(body);
    },
  }));
