import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { logError } from '@velmora/core/http/log-error';

export interface RowTableChangeParts {
  rowId(): string | null;
  currentTableId(): string;
  send(rowId: string, nextTableId: string): Promise<CustomDataRow>;
  /** Sends all unsent changes. */
  flush(): Promise<void>;
  /**
   * Offers for copying what was typed while the row was being moved, because the other table does not have these
   * fields.
   */
  dropUnsent(): void;
  showFreshRow(row: CustomDataRow): void;
  /** Needed after a lost response, because the row may have been moved. */
  readAgain(): Promise<void>;
}

/** Handles 更換資料表, which moves a row to another table. */
export interface RowTableChange {
  store: StoreApi<{
    /** Whether the table picker is open. */
    open: boolean;
    /** Whether the row is being moved to another table. */
    busy: boolean;
  }>;
  start(): void;
  close(): void;
  change(nextId: string): Promise<void>;
}

export function createRowTableChange(parts: RowTableChangeParts): RowTableChange {
  const store = createStore(() => ({ open: false, busy: false }));
  return {
    store,
    start: () => store.setState({ open: true }),
    close: () => store.setState({ open: false }),
    async change(nextId) {
      store.setState({ open: false });
      const rowId = parts.rowId();
      if (rowId === null || nextId === parts.currentTableId() || store.getState().busy) return;
      store.setState({ busy: true });
      try {
        await parts.flush();
        const moved = await parts.send(rowId, nextId);
        parts.dropUnsent();
        parts.showFreshRow(moved);
      } catch (error) {
        logError('Failed to change the table', error);
        void parts.readAgain();
      }
      store.setState({ busy: false });
    },
  };
}
