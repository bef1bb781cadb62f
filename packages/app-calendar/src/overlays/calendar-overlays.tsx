/*
 * Mounts the calendar's dialogs side by side, each fed from the stores of the calendar context or
 * from the props of the page. The hosts for the box and the making of a view get a loader. After a
 * view is saved or deleted, the box host calls back into the calendar's stores.
 */
import { OpenTrashedRow } from '@velmora/app-shared/custom-data-modal/dialogs/open-trashed-row';
import { ViewMakingHost } from '@velmora/app-shared/table-view/making/view-making-host';
import { PageRowModal } from '@velmora/app-shared/table-view/page-row-modal';
import type { ViewPage } from '@velmora/app-shared/table-view/use-view-page';
import { ViewBoxHost } from '@velmora/app-shared/table-view/view-box/view-box-host';
import {
  afterCalendarViewDeleted,
  afterCalendarViewSaved,
} from '@velmora/hooks/calendar/saved-calendar-view';
import { useStore } from 'zustand';
import { useCalendar } from '../calendar-context';
import { ChooseCalendar } from './choose-calendar';

/**
 * Both loaders stay outside the component, so each keeps one identity across renders. The dynamic
 * import runs when a loader is called, not when this module loads.
 */
const loadViewBox = () => import('../view-box/calendar-view-box');
const loadMaking = () => import('../view-box/calendar-view-making');

/** Every dialog above the calendar. */
export function CalendarOverlays({ viewBox, newView }: Pick<ViewPage<'calendar'>, 'viewBox' | 'newView'>) {
  const { stores } = useCalendar();
  // Selects the bare number, so a change elsewhere in this store does not render the dialogs
  // again.
  const importsFinished = useStore(stores.importCount, ({ count }) => count);
  return (
    <>
      <ViewBoxHost
        kind="calendar"
        box={viewBox}
        load={loadViewBox}
        importsFinished={importsFinished}
        onSaved={(...saved) => void afterCalendarViewSaved(stores, ...saved)}
        onDeleted={(deleted) => afterCalendarViewDeleted(stores, deleted)}
      />
      <ViewMakingHost {...newView} load={loadMaking} />
      <OpenTrashedRow box={stores.trashedBox} />
      <PageRowModal kind="calendar" rowBox={stores.rowBox} />
      <ChooseCalendar />
    </>
  );
}
