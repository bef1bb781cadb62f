import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { forceDeleteRow, restoreRow } from '@velmora/core/custom-data/row/row-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Shown above the actions. */
export const IN_THE_TRASH_WORDS = '這筆資料在垃圾桶裡。';

export interface TrashedRowSteps {
  restore(rowId: string): Promise<void>;
  forceDelete(rowId: string): Promise<void>;
}

export const trashedRowStepsOver = (http: HttpClient): TrashedRowSteps => ({
  restore: (rowId) => restoreRow(http, rowId),
  forceDelete: (rowId) => forceDeleteRow(http, rowId),
});

/** The row as the page has it, because the site does not return a single row that is in the trash. */
export type TrashedRow = Pick<CustomDataRow, 'id' | 'title' | 'shows_title' | 'can_delete_forever'>;

export interface TrashedRowBoxState {
  /** Null while the dialog is closed. */
  trashedRow: TrashedRow | null;
  open(row: TrashedRow): void;
  close(): void;
  restore(): void;
  forceDelete(): void;
}

export type TrashedRowBoxStore = StoreApi<TrashedRowBoxState>;

export interface TrashedRowBoxParts {
  steps: TrashedRowSteps;
  /** Sends an action and updates the page. */
  run(rowId: string, step: (rowId: string) => Promise<void>): unknown;
}

/**
 * The dialog of a row in the trash. It closes before the request is sent, because nothing more can be done with the
 * row.
 */
export const createTrashedRowBoxStore = ({ steps, run }: TrashedRowBoxParts): TrashedRowBoxStore =>
  createStore<TrashedRowBoxState>((set, get) => {
    const closeAndRun = (step: (rowId: string) => Promise<void>) => {
      const row = get().trashedRow;
      if (!row) return;
      set({ trashedRow: null });
      void run(row.id, step);
    };
    return {
      trashedRow: null,
      open: (trashedRow) => set({ trashedRow }),
      close: () => set({ trashedRow: null }),
      restore: () => closeAndRun(steps.restore),
      forceDelete: () => closeAndRun(steps.forceDelete),
    };
  });

export const useTrashedRow = (store: TrashedRowBoxStore): TrashedRow | null =>
  useStore(store, ({ trashedRow }) => trashedRow);
