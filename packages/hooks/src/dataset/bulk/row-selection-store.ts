import {
  forgetRows,
  leaveOutRow,
  NO_SELECTION,
  withAllToggled,
  rowIsTicked,
  selectedCount,
  settledSelection,
  tickRange,
  tickRow,
  canSelectAll,
  type RowSelectionValue,
} from '@velmora/core/dataset/selection/row-selection';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RowSelectionState {
  selection: RowSelectionValue;
  /** The row that was selected last. Selecting with Shift begins there. */
  anchor: string | null;
  /**
   * The number of matching rows, including deselected ones that no longer match. Null if it is unknown. The checkbox in the
   * header is then disabled.
   */
  rowCount: number | null;
  tick(rowId: string, on: boolean): void;
  /** Selects a range with Shift. `shownIds` are the visible rows, from top to bottom. */
  tickRange(shownIds: readonly string[], rowId: string, on: boolean): void;
  toggleAll(): void;
  /** Called when these rows are no longer in the grid. */
  forget(rowIds: readonly string[]): void;
  /** Called for a row that was created here after the selection. */
  leaveOut(rowId: string): void;
  clear(): void;
  setRowCount(rowCount: number | null): void;
}

export type RowSelectionStore = StoreApi<RowSelectionState>;

/** The selected rows during one visit. */
export const createRowSelectionStore = (): RowSelectionStore =>
  createStore<RowSelectionState>((set, get) => {
    const change = (selection: RowSelectionValue, anchor = get().anchor) => {
      const settled = settledSelection(selection, get().rowCount);
      if (settled !== get().selection || anchor !== get().anchor) set({ selection: settled, anchor });
    };
    return {
      selection: NO_SELECTION,
      anchor: null,
      rowCount: null,
      tick: (rowId, on) => change(tickRow(get().selection, rowId, on), rowId),
      tickRange: (shownIds, rowId, on) =>
        change(tickRange(get().selection, shownIds, get().anchor, rowId, on), rowId),
      toggleAll() {
        if (canSelectAll(get().rowCount)) change(withAllToggled(get().selection), null);
      },
      forget: (rowIds) => change(forgetRows(get().selection, rowIds)),
      leaveOut: (rowId) => change(leaveOutRow(get().selection, rowId)),
      clear: () => change(NO_SELECTION, null),
      setRowCount(rowCount) {
        if (rowCount === get().rowCount) return;
        set({ rowCount });
        // If no matching row is left, one that is added later must not be selected.
        change(get().selection);
      },
    };
  });

export const useRowTicked = (store: RowSelectionStore, rowId: string): boolean =>
  useStore(store, ({ selection }) => rowIsTicked(selection, rowId));

/** Returns 0 also if the matching rows are not counted yet. */
export const useSelectedCount = (store: RowSelectionStore): number =>
  useStore(store, ({ selection, rowCount }) => selectedCount(selection, rowCount) ?? 0);
