import type { TransferInfo } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { TableImportStore } from './table-import-store';

export interface TableTransferState {
  info: TransferInfo | null;
  infoFailed: boolean;
  /** How many imports were started from this tab. */
  importsStarted: number;
  /** Reads the numbers once for the life of the record. */
  open(read: () => Promise<TransferInfo>): void;
  importStarted(): void;
  /** The one import flow of the record. `make` is only called for the first time. */
  importFlow(make: () => TableImportStore): TableImportStore;
}

export type TableTransferStore = StoreApi<TableTransferState>;

/** What 匯入匯出 keeps for one table and view while its panel may be drawn anew. */
export function createTableTransferStore(): TableTransferStore {
  let isOpen = false;
  let flow: TableImportStore | null = null;
  return createStore<TableTransferState>((set) => ({
    info: null,
    infoFailed: false,
    importsStarted: 0,
    open(read) {
      if (isOpen) return;
      isOpen = true;
      read().then(
        (info) => set({ info }),
        () => set({ infoFailed: true }),
      );
    },
    importStarted: () => set(({ importsStarted }) => ({ importsStarted: importsStarted + 1 })),
    importFlow: (make) => (flow ??= make()),
  }));
}
