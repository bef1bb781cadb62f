import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import type { SavedView } from '@velmora/core/table-view/view-requests';
import { dropViewFromList, putSavedViewInList } from '../../table-view/view-list';
import { readQuietly } from '../../table-view/read-quietly';
import type { DatasetStores } from '../dataset-stores';

/** Updates the page after the settings of a view were saved. */
export async function afterDatasetViewSaved(
  { picked, pickedView, queryClient, tableList, rows }: DatasetStores,
  { view, table }: SavedView<'dataset'>,
  /**
   * The table when the dialog was opened, if the save has changed its fields or who may open the view. Otherwise null.
   */
  openedTable: CustomTable | null,
  /** Whether the save has changed which fields and options people may see or edit in the view. */
  rowsChanged: boolean,
): Promise<void> {
  putSavedViewInList(queryClient, 'dataset', view);
  tableList.getState().put(table);
  // Other views of the table may also show the changed fields, so all tables and views are read again.
  if (openedTable) await readQuietly(pickedView.saved);
  else if (rowsChanged && picked().view?.id === view.id) await rows.load();
}

/**
 * Updates the page after a view was deleted. No view is shown then, and the address contains none when the dialog is
 * closed.
 */
export function afterDatasetViewDeleted(
  { pickedView, queryClient }: DatasetStores,
  { id }: Pick<DatasetView, 'id'>,
): void {
  dropViewFromList(queryClient, 'dataset', id);
  if (pickedView.store.getState().id === id) void pickedView.show(null);
}
