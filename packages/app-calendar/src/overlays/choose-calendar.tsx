/*
 * Shows a table picker while the new-event store is asking for a view, and hands the choice or the
 * dismissal back to that store. The component keeps no state of its own.
 */
import { TablePickerDialog } from '@velmora/app-shared/custom-data-modal/dialogs/table-picker-dialog';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import { loadedRead } from '@velmora/core/async/read';
import { useNewEventAsking } from '@velmora/hooks/calendar/new-event';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { useCalendar } from '../calendar-context';

/** The dialog 「選擇行事曆」. It asks for the view of a new event. */
export function ChooseCalendar() {
  const { newEvent, newRow, tableList } = useCalendar().stores;
  const isAsking = useNewEventAsking(newEvent);
  const { data: list } = useViewList('calendar');
  // Called for its effect, as the result is not used. It stands above the early return because
  // hooks must run in the same order on each render.
  useTableListTables(tableList);
  if (!isAsking) return null;

  // `getState` fetches the two actions without a subscription.
  const { choose, dismiss } = newEvent.getState();
  return (
    <TablePickerDialog
      title={CALENDAR_WORDS.chooseCalendar}
      rows={loadedRead(newRow().viewsForNewRows)}
      projects={list?.projects}
      listLabel={CALENDAR_WORDS.calendarList}
      confirmLabel={CALENDAR_WORDS.add}
      onPick={choose}
      onClose={dismiss}
    />
  );
}
