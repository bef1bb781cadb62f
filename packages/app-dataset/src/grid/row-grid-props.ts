import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { BatchTail } from '@velmora/core/custom-data/rows-list/batch-tail';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { FieldWidth } from '@velmora/core/custom-table/field-layout/field-layout';
import type { SortDirection } from '@velmora/core/custom-table/row-order/sort-line';
import type { ColumnDrop } from '@velmora/core/dataset/columns/column-order';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import type { ColumnStatistic } from '@velmora/core/dataset/statistics/column-statistics';
import type { StatisticLine } from '@velmora/core/dataset/statistics/statistic-line';
import type { DrawnGroup } from '@velmora/hooks/custom-data/rows-list/drawn-groups';
import type { RowSelectionStore } from '@velmora/hooks/dataset/bulk/row-selection-store';
import type { CellEdit } from '@velmora/hooks/dataset/cells/cell-edit';
import type { CellSaves } from '@velmora/hooks/dataset/cells/cell-saves';
import type { GridWidths } from '@velmora/hooks/dataset/columns/grid-setting-store';
import type { StoreApi } from 'zustand/vanilla';
import type { CellLooks } from './grid-looks';

/** How the grid shows its columns. */
export interface GridLayout {
  columns: readonly GridColumn[];
  /** The widths that are stored on this device, by the ids of the columns. */
  widths: GridWidths;
  /** The last column that the view freezes. */
  freezeAt: string | null;
  /** The width of the scrolling element. It is 0 until the first layout. */
  box: StoreApi<{ width: number }>;
  wrapped: ReadonlySet<string>;
  fieldWidths: ReadonlyMap<number, FieldWidth>;
  cellEdit: CellEdit;
  cellSaves: Pick<CellSaves, 'store' | 'unsaved'>;
  ticks: RowSelectionStore;
  sort: GridSort;
  /** Null if the person may not change the view. */
  menus: ColumnMenus | null;
  canMoveColumns: boolean;
}

export interface GridSort {
  directions: ReadonlyMap<string, SortDirection>;
  canOrder: boolean;
}

/** The data for the menus of the columns. */
export interface ColumnMenus {
  frozen: ReadonlySet<string>;
  wrapped: ReadonlySet<string>;
  statistics: ReadonlyMap<string, string>;
  /** True while a setting of a column is being saved. */
  saving: boolean;
}

export interface GridRows {
  rows: readonly CustomDataRow[];
  /** True while the first batch is being read. */
  loading: boolean;
  tail: BatchTail;
  /** True if no row can be changed, as in the 垃圾桶. */
  readonly: boolean;
  groups: GridGroups | null;
}

export interface GridGroups {
  field: CustomTableField;
  list: readonly DrawnGroup[];
  /** The tokens of the folded groups. */
  folded: readonly string[];
  onMore: (token: string) => void;
  onFold: (token: string) => void;
  lineOf: (token: string) => StatisticLine | null;
}

/** The actions of the person in a line of the grid. */
export interface LineHandlers {
  onOpenRow: (row: CustomDataRow) => void;
  /** `range` is true for a press with Shift. */
  onTickRow: (row: CustomDataRow, on: boolean, how: { range: boolean }) => void;
  onTitleChange: (row: CustomDataRow, title: string) => void;
  onCellChange: CellSaves['cell'];
}

export interface GridHandlers extends LineHandlers {
  onMore: () => void;
  onRetry: () => void;
  onWidthChange: (columnId: string, px: number) => void;
  onOrderPress: (columnId: string) => void;
  onColumnMove: (columnId: string, drop: ColumnDrop) => void;
  onFreeze: (columnId: string, on: boolean) => void;
  onWrap: (columnId: string, on: boolean) => void;
  onStatistic: (columnId: string, kind: ColumnStatistic | null) => void;
}

/** What all lines of a grid share. It should change rarely, because every line is then rendered again. */
export interface LineLayout extends Pick<
  GridLayout,
  'columns' | 'wrapped' | 'fieldWidths' | 'cellEdit' | 'cellSaves' | 'ticks'
> {
  looks: CellLooks;
  readonly: boolean;
}
