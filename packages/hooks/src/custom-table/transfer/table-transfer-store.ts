import type { TransferInfo } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { TableImportStore } from './table-import-store';

export interface TableTransferState {
  info: TransferInfo | null;
  infoFailed: boolean;
  /** How many imports were started from this tab. */
  importsStarted: number;
  /** Reads the numbers when the tab is first open, and not at each visit of it. */
  open(read: () => Promise<TransferInfo>): void;
  /** An import has added rows. */
  readAgain(read: () => Promise<TransferInfo>): void;
  importStarted(): void;
  /** The one import flow of the record. `make` is only called for the first time. */
  importFlow(make: () => TableImportStore): TableImportStore;
}

export type TableTransferStore = StoreApi<TableTransferState>;

/** What 匯入匯出 keeps for one table and view while its panel may be drawn anew. */
export function createTableTransferStore(): TableTransferStore {
  let isOpen = false;
  let flow: TableImportStore | null = null;
  const reads = createLatestGate();
  return createStore<TableTransferState>((set, get) => ({
    info: null,
    infoFailed: false,
    importsStarted: 0,
    open(read) {
      if (!isOpen) get().readAgain(read);
      isOpen = true;
    },
    readAgain(read) {
      const isNewest = reads.begin();
      read().then(
        (info) => isNewest() && set({ info, infoFailed: false }),
        () => isNewest() && set({ infoFailed: true }),
      );
    },
    importStarted: () => set(({ importsStarted }) => ({ importsStarted: importsStarted + 1 })),
    importFlow: (make) => (flow ??= make()),
  }));
}
