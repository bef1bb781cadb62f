import {
  calendarEventLooks,
  eventsReadAfterViewDelete,
  eventsReadAfterViewSave,
} from '@velmora/core/calendar/calendar-rereads';
import { tableWithoutPicksOf } from '@velmora/core/custom-table/field-editor/field-change-rows';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import type { SavedView } from '@velmora/core/table-view/view-requests';
import { readQuietly } from '../table-view/read-quietly';
import { dropViewFromList, listedViews, putSavedViewInList } from '../table-view/view-list';
import type { CalendarStores } from './calendar-stores';

// Components read the events again when the feed key changes. These functions only read them if it has not changed.

export async function afterCalendarViewSaved(
  stores: CalendarStores,
  { view, table }: SavedView<'calendar'>,
  /**
   * The table when the dialog was opened, if the save has changed its fields or who may open the view. Otherwise null.
   */
  openedTable: CustomTable | null,
  /** Whether the save has changed which fields and options people may see or edit in the view. */
  rowsChanged: boolean,
): Promise<void> {
  const { queryClient, tableList, pick, feedKey } = stores;
  const looks = () => calendarEventLooks(listedViews(queryClient, 'calendar'));
  const [key, looksBefore] = [feedKey(), looks()];

  // Other views may have lost a field that they use, and the person may no longer be allowed to open this one.
  if (openedTable) await readQuietly(stores.lists.reload);
  putSavedViewInList(queryClient, 'calendar', view);
  tableList.getState().put(table);
  pick.getState().dropViewsNoLongerListed();

  const isRead = eventsReadAfterViewSave({
    savedMore: openedTable !== null,
    rowsChanged,
    looksChanged: looks() !== looksBefore,
    feedKeyMoved: feedKey() !== key,
  });
  if (isRead) stores.refreshAll();
}

export function afterCalendarViewDeleted(
  stores: CalendarStores,
  { id, custom_table_id: tableId }: Pick<CalendarView, 'id' | 'custom_table_id'>,
): void {
  const { queryClient, tableList, lists, pick, feedKey } = stores;
  const key = feedKey();
  const nonePicked = pick.getState().activeViewIds.length === 0;
  dropViewFromList(queryClient, 'calendar', id);
  pick.getState().dropViewsNoLongerListed();
  const table = lists.tableOf(tableId);
  if (table) tableList.getState().put(tableWithoutPicksOf(table, id));
  if (eventsReadAfterViewDelete({ nonePicked, feedKeyMoved: feedKey() !== key })) stores.refreshAll();
}
