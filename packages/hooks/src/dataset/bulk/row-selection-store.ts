import {
  forgetRows,
  leaveOutRow,
  NO_SELECTION,
  pressTitleBox,
  rowIsTicked,
  selectedCount,
  settledSelection,
  tickRange,
  tickRow,
  titleBoxIsOpen,
  type RowSelectionValue,
} from '@velmora/core/dataset/selection/row-selection';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RowSelectionState {
  selection: RowSelectionValue;
  /** The row that was ticked last, where a press with Shift begins. */
  anchor: string | null;
  /** How many rows match. Null while nobody can tell: then the box in the grid's head is off. */
  rowCount: number | null;
  tick(rowId: string, on: boolean): void;
  /** For a press with Shift. `shownIds` are the rows that a person can see, from the top. */
  tickRange(shownIds: readonly string[], rowId: string, on: boolean): void;
  pressTitle(): void;
  /** The rows left the grid. */
  forget(rowIds: readonly string[]): void;
  /** The row was made here, after the selection. */
  leaveOut(rowId: string): void;
  clear(): void;
  count(rowCount: number | null): void;
}

export type RowSelectionStore = StoreApi<RowSelectionState>;

/** The ticked rows of one visit. */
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
      pressTitle() {
        if (titleBoxIsOpen(get().rowCount)) change(pressTitleBox(get().selection), null);
      },
      forget: (rowIds) => change(forgetRows(get().selection, rowIds)),
      leaveOut: (rowId) => change(leaveOutRow(get().selection, rowId)),
      clear: () => change(NO_SELECTION, null),
      count(rowCount) {
        if (rowCount !== get().rowCount) set({ rowCount });
        // All matching rows were ticked, and none is left. A row that comes later must not be ticked by that.
        if (rowCount === 0 && get().selection.kind === 'matching') get().clear();
      },
    };
  });

export const useRowSelection = (store: RowSelectionStore): RowSelectionValue =>
  useStore(store, ({ selection }) => selection);

export const useRowTicked = (store: RowSelectionStore, rowId: string): boolean =>
  useStore(store, ({ selection }) => rowIsTicked(selection, rowId));

/** 0 also while the rows that match are not counted. */
export const useSelectedCount = (store: RowSelectionStore): number =>
  useStore(store, ({ selection, rowCount }) => selectedCount(selection, rowCount) ?? 0);
