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

// Screens read the events again when the feed key changes. The functions here only do so when it has not changed.

/** Reads the tables and the views, and then drops the pick of views that are gone. */
export async function rereadCalendarLists({ lists, pick }: CalendarStores): Promise<void> {
  await readQuietly(lists.reload);
  pick.getState().dropViewsNoLongerListed();
}

/** After others changed who may see what, and back online. */
export async function rereadCalendar(stores: CalendarStores): Promise<void> {
  const key = stores.feedKey();
  await rereadCalendarLists(stores);
  if (stores.feedKey() === key) stores.refreshAll();
}

export async function afterCalendarViewSaved(
  stores: CalendarStores,
  { view, table }: SavedView<'calendar'>,
  /** The table on which the box opened, if the save changed its fields or who may open the view. */
  openedOn: CustomTable | null,
  /** The save changed which fields and choices the readers of the view may see or change. */
  rowsChanged: boolean,
): Promise<void> {
  const { queryClient, tableList, pick, feedKey } = stores;
  const looks = () => calendarEventLooks(listedViews(queryClient, 'calendar'));
  const [key, looksBefore] = [feedKey(), looks()];

  // Other views of the table may have lost a picked field, and the reader their right to this one.
  if (openedOn) await readQuietly(stores.lists.reload);
  putSavedViewInList(queryClient, 'calendar', view);
  tableList.getState().put(table);
  pick.getState().dropViewsNoLongerListed();

  const isRead = eventsReadAfterViewSave({
    savedMore: openedOn !== null,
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
