import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { FieldWidth } from '@velmora/core/custom-table/field-layout/field-layout';
import { fieldWidthsIn } from '@velmora/core/custom-table/field-layout/row-layout';
import { freezeAt, frozenColumnIds } from '@velmora/core/dataset/columns/column-freeze';
import { wrappedColumnIds } from '@velmora/core/dataset/columns/column-wrap';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { statisticPicks } from '@velmora/core/dataset/statistics/statistic-picks';
import type { DatasetView } from '@velmora/core/table-view/table-view';

/** The settings of a view for its visible columns. */
export interface DatasetColumnShape {
  fieldWidths: ReadonlyMap<number, FieldWidth>;
  freezeAt: string | null;
  /** The columns that the view freezes, even if the screen is too narrow for that. */
  frozen: ReadonlySet<string>;
  wrapped: ReadonlySet<string>;
  /** The statistic of each column, by column id. */
  picks: ReadonlyMap<string, string>;
  /** Whether the person may change the view. */
  menusShown: boolean;
}

export function datasetColumnShape(
  view: DatasetView,
  table: CustomTable,
  columns: readonly GridColumn[],
): DatasetColumnShape {
  const freezeColumn = freezeAt(table, view, columns);
  return {
    fieldWidths: fieldWidthsIn(table, view.field_layout),
    freezeAt: freezeColumn,
    frozen: frozenColumnIds(columns, freezeColumn),
    wrapped: wrappedColumnIds(view, columns),
    picks: statisticPicks(view, columns),
    menusShown: view.can_edit,
  };
}
