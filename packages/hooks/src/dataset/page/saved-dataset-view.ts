import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import type { SavedView } from '@velmora/core/table-view/view-requests';
import { dropViewFromList, putSavedViewInList } from '../../table-view/view-list';
import { readQuietly } from '../../table-view/read-quietly';
import type { DatasetStores } from '../dataset-stores';

/** What the page does after a save in the settings of a view. */
export async function afterDatasetViewSaved(
  { picked, pickedView, queryClient, tableList, rows }: DatasetStores,
  { view, table }: SavedView<'dataset'>,
  /** The table on which the box opened, if the save changed its fields or who may open the view. */
  openedOn: CustomTable | null,
  /** The save changed which fields and choices the readers of the view may see or change. */
  rowsChanged: boolean,
): Promise<void> {
  putSavedViewInList(queryClient, 'dataset', view);
  tableList.getState().put(table);
  // Other views of the table may show the changed fields too, so all lists are read again.
  if (openedOn) await readQuietly(pickedView.saved);
  else if (rowsChanged && picked().view?.id === view.id) await rows.load();
}

/** The page shows no view then, and its address names none once the box is shut. */
export function afterDatasetViewDeleted(
  { pickedView, queryClient }: DatasetStores,
  { id }: Pick<DatasetView, 'id'>,
): void {
  dropViewFromList(queryClient, 'dataset', id);
  if (pickedView.store.getState().id === id) void pickedView.show(null);
}
