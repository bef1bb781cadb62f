import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { TableView } from '@velmora/core/table-view/table-view';

/** What the page holds now of the view whose settings are open. */
export interface ViewBoxLive {
  /** Null for a view that is not saved yet. */
  view: TableView | null;
  /** The view's Source Table. */
  table: CustomTable;
}

/** Whether the reader may change the view's own settings. */
export const viewBoxCanEdit = ({ view, table }: ViewBoxLive): boolean =>
  view ? view.can_edit : table.can_create_views;
