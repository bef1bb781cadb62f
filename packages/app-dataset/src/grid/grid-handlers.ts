/*
 * Builds the one object through which the grid's controls reach the stores. Most entries pass a
 * store method on directly; ticking first chooses between one row and a range.
 */
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import type { GridHandlers } from './row-grid-props';

/** Connects the actions in the grid with the stores. */
export const gridHandlersOf = (stores: DatasetStores): GridHandlers => {
  const { rows, cellSaves, gridSetting, columnSettings, pressRow, bulk } = stores;
  return {
    onMore: () => void rows.readNext(),
    onRetry: () => void rows.retry(),
    onCellChange: cellSaves.cell,
    onTitleChange: cellSaves.title,
    onWidthChange: gridSetting.setWidth,
    onOrderPress: stores.pressOrder,
    onColumnMove: columnSettings.move,
    onFreeze: columnSettings.freeze,
    onWrap: columnSettings.wrap,
    onStatistic: columnSettings.setStatistic,
    onOpenRow: pressRow,
    onTickRow({ id }, on, { range }) {
      // Selection and visible rows are read at the press, so handlers created once never use an
      // outdated list.
      const { tick, tickRange } = bulk.selection.getState();
      if (range) tickRange(stores.rowsOnScreen(), id, on);
      else tick(id, on);
    },
  };
};
