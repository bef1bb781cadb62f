import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RowShareBoxParts {
  /** The id of the open row. */
  rowId(): string | null;
  readRow(id: string): Promise<CustomDataRow>;
  showFreshRow(row: CustomDataRow): void;
}

/** The dialog 分享與權限 of a row. */
export interface RowShareBoxState {
  isOpen: boolean;
  open(): void;
  close(): void;
  /** Must be called after something was saved in the dialog. */
  onChanged(): Promise<void>;
}
export type RowShareBoxStore = StoreApi<RowShareBoxState>;

export const createRowShareBoxStore = ({
  rowId,
  readRow,
  showFreshRow,
}: RowShareBoxParts): RowShareBoxStore =>
  createStore<RowShareBoxState>((set) => ({
    isOpen: false,
    open: () => set({ isOpen: rowId() !== null }),
    close: () => set({ isOpen: false }),
    async onChanged() {
      const id = rowId();
      const row = id === null ? null : await readRow(id).catch(() => null);
      if (row) showFreshRow(row);
    },
  }));
