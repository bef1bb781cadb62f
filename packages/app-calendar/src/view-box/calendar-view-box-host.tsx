/*
 * Decides whether the settings box of a calendar view is drawn, and connects its results to the
 * stores. The code of the box is imported on demand, and nothing is drawn until that code, the
 * view and its table are all there. Saving, deleting and publishing each go to a helper that gets
 * the calendar's stores or their query client.
 */
import { useOpenedOn } from '@velmora/app-shared/table-view/use-opened-on';
import type { ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import { pickedTableOf } from '@velmora/core/table-view/picked-views';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import {
  afterCalendarViewDeleted,
  afterCalendarViewSaved,
} from '@velmora/hooks/calendar/saved-calendar-view';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { putSavedViewInList } from '@velmora/hooks/table-view/view-list';
import { useLatePart } from '@velmora/shell/frame/use-late-part';
import { useStore } from 'zustand';
import { useCalendar } from '../calendar-context';

const loadBox = () => import('./calendar-view-box');

/** The settings of the view that the address names, if it names one. */
export function CalendarViewBoxHost({ viewBeingEdited: view, openTab, close }: ViewSettingBox<CalendarView>) {
  const { stores } = useCalendar();
  const tables = useTableListTables(stores.tableList);
  const importsFinished = useStore(stores.importCount, ({ count }) => count);
  const late = useLatePart(loadBox, view !== null, close);
  const table = useOpenedOn(pickedTableOf(view, tables), view?.id ?? null);
  // This return has to stay below the hooks, which must run in the same order on each render.
  // Further down, `key={view.id}` makes React mount a new box when the address moves to another
  // view, so that the box keeps no state of the former one.
  if (!late || !view || !table) return null;
  return (
    <late.CalendarViewBox
      key={view.id}
      view={view}
      table={table}
      openTab={openTab}
      importsFinished={importsFinished}
      onClose={close}
      onSaved={(...saved) => void afterCalendarViewSaved(stores, ...saved)}
      onDeleted={(deleted) => afterCalendarViewDeleted(stores, deleted)}
      onPublished={(published) => putSavedViewInList(stores.queryClient, 'calendar', published)}
    />
  );
}
