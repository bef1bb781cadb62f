import type { ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import { pickedTableOf } from '@velmora/core/table-view/picked-views';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import {
  afterCalendarViewDeleted,
  afterCalendarViewSaved,
} from '@velmora/hooks/calendar/saved-calendar-view';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { putSavedViewInList } from '@velmora/hooks/table-view/view-list';
import { useCalendar } from '../calendar-context';
import { CalendarViewBox } from './calendar-view-box';

/** The settings of the view that the address names. */
export function CalendarViewBoxHost({ box }: { box: ViewSettingBox<CalendarView> }) {
  const { stores } = useCalendar();
  const { viewBeingEdited: view, openTab, close } = box;
  const table = pickedTableOf(view, useTableListTables(stores.tableList));
  if (!view || !table) return null;
  return (
    <CalendarViewBox
      key={view.id}
      view={view}
      table={table}
      openTab={openTab}
      onClose={close}
      onSaved={(...saved) => void afterCalendarViewSaved(stores, ...saved)}
      onDeleted={(deleted) => afterCalendarViewDeleted(stores, deleted)}
      onPublished={(published) => putSavedViewInList(stores.queryClient, 'calendar', published)}
    />
  );
}
