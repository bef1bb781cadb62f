import type { TransferInfo } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { TableImportStore } from './table-import-store';

export interface TableTransferState {
  /** The number of rows for an export, and the size limit for an import. Null until they are read. */
  info: TransferInfo | null;
  infoFailed: boolean;
  /** The number of imports that were started in this tab. */
  importsStarted: number;
  /** Reads `info` when the tab is opened for the first time. */
  open(read: () => Promise<TransferInfo>): void;
  /** Must be called when an import has added rows. */
  readAgain(read: () => Promise<TransferInfo>): void;
  importStarted(): void;
  /** Returns the import of this tab. `make` is only called the first time. */
  importFlow(make: () => TableImportStore): TableImportStore;
}

export type TableTransferStore = StoreApi<TableTransferState>;

/** The state of 匯入匯出 for one table and view. It is kept when the panel is mounted again. */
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
