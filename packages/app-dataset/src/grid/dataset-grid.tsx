/*
 * Gathers what an open view needs from the stores and hands it to the row grid as a layout, rows,
 * handlers and a statistic line. The column shape, the widths and the statistic line are memoized,
 * but the layout and rows objects around them are built anew on each render, so only their members
 * can be compared by identity. Being offline removes the tick column, the statistics, the menus,
 * the ordering and the moving of columns. An effect at the end watches rows and columns for an
 * open edit whose cell has gone.
 */
import { useMemo, useState, useEffect } from 'react';
import { useStore } from 'zustand';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { withTickColumn, type GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { cellName } from '@velmora/core/dataset/grid/cell-name';
import { viewStatisticLine } from '@velmora/core/dataset/statistics/statistic-line';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import type { CellEdit } from '@velmora/hooks/dataset/cells/cell-edit';
import { datasetColumnSizes, storedWidths } from '@velmora/hooks/dataset/columns/grid-setting-store';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { useColumnDirections } from '@velmora/hooks/dataset/use-dataset-view';
import { isAnyBoxOpen } from '@velmora/hooks/table-view/open-boxes';
import { datasetColumnShape } from './column-shape';
import { gridHandlersOf } from './grid-handlers';
import { RowGrid } from './row-grid';
import type { GridLayout, GridRows } from './row-grid-props';
import { useGridGroups } from './use-grid-groups';

interface DatasetGridProps extends Pick<GridLayout, 'box'> {
  stores: DatasetStores;
  view: DatasetView;
  table: CustomTable;
  columns: readonly GridColumn[];
  readonly: boolean;
  offline: boolean;
}

/**
 * Passes the data of the stores to the grid. Each value stays the same object until its data changes, because new rows
 * must not render all lines again.
 */
export function DatasetGrid({ stores, view, table, columns, readonly, offline, box }: DatasetGridProps) {
  // The initializer runs once per mount, so the handlers keep their identity but stay bound to the
  // stores of the first render.
  const [handlers] = useState(() => gridHandlersOf(stores));
  const shape = useMemo(() => datasetColumnShape(view, table, columns), [view, table, columns]);
  // Only the drawn columns and their widths include the tick column. The shape, the statistics,
  // the groups and the check for a lost edit work with `columns`, which is passed in without it.
  const drawn = useMemo(() => (offline ? columns : withTickColumn(columns)), [offline, columns]);

  const held = useStore(stores.gridSetting.store, storedWidths);
  const widths = useMemo(() => datasetColumnSizes(held, drawn), [held, drawn]);
  const directions = useColumnDirections(stores);
  const saving = useStore(stores.columnSave.store, (state) => state.saving);
  const isBoxOpen = useStore(stores.openBoxes, isAnyBoxOpen);

  const figures = useStore(stores.statistics.store);
  const line = useMemo(
    () => (offline ? null : viewStatisticLine(view, columns, figures)),
    [offline, view, columns, figures],
  );
  const { rows, loadingFirst: loading, tail } = useStore(stores.rows.store);
  useEndLostEdit(stores.cellEdit, rows, columns);
  const groups = useGridGroups(stores, { view, columns, offline });

  const layout: GridLayout = {
    ...shape,
    columns: drawn,
    widths,
    box,
    cellEdit: stores.cellEdit,
    cellSaves: stores.cellSaves,
    ticks: stores.bulk.selection,
    sort: { directions, canOrder: !offline },
    menus:
      shape.menusShown && !offline
        ? { frozen: shape.frozen, wrapped: shape.wrapped, statistics: shape.picks, saving }
        : null,
    canMoveColumns: view.can_edit && !offline && !saving && !isBoxOpen,
  };
  const gridRows: GridRows = { rows, loading, tail, readonly, groups };
  return <RowGrid layout={layout} rows={gridRows} handlers={handlers} line={line} />;
}

/**
 * Ends the edit of a cell that is no longer shown, because a colleague has deleted its field or other rows were requested.
 * The input is unmounted with its cell, and its text would be lost.
 */
function useEndLostEdit(
  edit: CellEdit,
  rows: readonly CustomDataRow[],
  columns: readonly GridColumn[],
): void {
  // The edit is read with `getState`, not subscribed to, so the check runs when rows or columns
  // change and not at each key press in the input.
  useEffect(() => {
    const { open, end } = edit.getState();
    if (!open) return;
    const row = rows.find(({ id }) => open.name.startsWith(cellName(id, '')));
    // Without a matching row, `row &&` makes each comparison fail, so a missing row and a missing
    // column both end the edit. If a cell of row 4 is open and the new rows are 5 and 6, `row` is
    // undefined and `end` is called.
    if (!columns.some(({ id }) => row && open.name === cellName(row.id, id))) end();
  }, [edit, rows, columns]);
}
