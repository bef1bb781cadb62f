import { ROW_CONVERT_FAILED, ROW_CONVERT_UNSURE } from '@velmora/core/custom-data/row-modal/row-dialog-words';
import type { ConvertedRow } from '@velmora/core/custom-data/row/row-requests';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RowConvertPick {
  /** Null for the top level. */
  parentId: string | null;
  deleteRow: boolean;
}

export interface RowConvertEnvironment {
  /** Sends all that waits. */
  flush(): Promise<void>;
  /** Why the row may not be converted now: the page would lack what the site does not hold yet. */
  unsentLine(): string | null;
  rowId(): string | null;
  convert(id: string, pick: RowConvertPick): Promise<ConvertedRow>;
  queueChildBlock(parentId: string | null, childId: string): void;
  openPage(link: string): void;
}

/** 轉為文件. */
export interface RowConvertState {
  open: boolean;
  busy: boolean;
  /** The words of the last failure. */
  error: string | null;
  start(): void;
  close(): void;
  convert(pick: RowConvertPick): Promise<void>;
}
export type RowConvertStore = StoreApi<RowConvertState>;

export const createRowConvertStore = (environment: RowConvertEnvironment): RowConvertStore =>
  createStore<RowConvertState>((set, get) => ({
    open: false,
    busy: false,
    error: null,
    start: () => set({ open: true, error: null }),
    close: () => set({ open: false }),

    async convert(pick) {
      if (get().busy) return;
      set({ busy: true, error: null });
      try {
        await environment.flush();
        const rowId = environment.rowId();
        const unsentLine = environment.unsentLine();
        if (unsentLine !== null) set({ error: unsentLine });
        else if (rowId !== null) {
          const page = await environment.convert(rowId, pick);
          set({ open: false });
          environment.queueChildBlock(page.parent_id, page.id);
          environment.openPage(page.link);
        }
      } catch (error) {
        console.error('Failed to convert the row', error);
        set({ error: mayHaveBeenDone(error) ? ROW_CONVERT_UNSURE : ROW_CONVERT_FAILED });
      }
      set({ busy: false });
    },
  }));
