/*
 * Puts the calendar page together: sidebar, dialogs, notices and the month or list, all working on
 * the stores of one visit taken from the context. The address decides which views are picked, and
 * until that is settled a skeleton stands where the events will be. `useCalendarVisit` does the
 * reading beside the layout and gets the same `settling` value, so the data and the screen wait
 * for the same moment. If the lists fail, a message that receives `startAnew` replaces the month.
 */
import { useEffect } from 'react';
import { FieldZoneContext } from '@velmora/app-shared/custom-table/field-input/row-contexts';
import { RowFilterButton } from '@velmora/app-shared/custom-table/row-filter/row-filter-button';
import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { useWorkspaceConnectivity } from '@velmora/app-shared/layout/use-workspace-connectivity';
import { ListsFailed, useListsFailed } from '@velmora/app-shared/table-view/lists-failed';
import { PageDialogs } from '@velmora/app-shared/table-view/page-dialogs';
import { useLiveSources } from '@velmora/app-shared/table-view/use-live-sources';
import { useViewPage } from '@velmora/app-shared/table-view/use-view-page';
import { ViewSettingsButton } from '@velmora/app-shared/table-view/view-settings-button';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { viewSettingsLabel } from '@velmora/core/table-view/view-words';
import { startCalendar, useLiveCalendar, useUndatedReads } from '@velmora/hooks/calendar/calendar-live';
import type { CalendarStores } from '@velmora/hooks/calendar/calendar-stores';
import {
  afterCalendarViewDeleted,
  afterCalendarViewSaved,
} from '@velmora/hooks/calendar/saved-calendar-view';
import {
  useCalendarRowFilter,
  useShownCalendarViews,
  type ShownCalendarViews,
} from '@velmora/hooks/calendar/use-calendar-views';
import { useMediaQuery } from '@velmora/hooks/shared/use-media-query';
import { usePickedRowState } from '@velmora/hooks/table-view/row-state-store';
import { useKeptViewsOnScreen } from '@velmora/hooks/table-view/use-kept-views-on-screen';
import { useKeptViews } from '@velmora/shell/services/use-kept-views';
import { useCalendar } from '../calendar-context';
import { CalendarBoardAlerts } from '../month/calendar-board-alerts';
import { CalendarFrameMonth } from '../month/calendar-frame-month';
import { CalendarOfflineNotice } from '../month/calendar-offline-notice';
import { ChooseCalendar } from '../overlays/choose-calendar';
import { CalendarSidebar } from '../sidebar/calendar-sidebar';
import { CALENDAR_FRAME_SHAPE, WIDE_CALENDAR } from './calendar-frame-shape';
import { MonthSkeleton } from './month-skeleton';

/**
 * Both loaders import only when called, so opening the calendar does not itself request these two
 * modules. As module constants they also keep the same identity on each render of the frame.
 */
const loadViewBox = () => import('../view-box/calendar-view-box');
const loadViewMaking = () => import('../view-box/calendar-view-making');

export function CalendarFrame() {
  const { stores, startAnew } = useCalendar();
  const failed = useListsFailed(stores.lists);
  const { online } = useWorkspaceConnectivity();
  const offline = !online;
  const wide = useMediaQuery(WIDE_CALENDAR);
  const shown = useShownCalendarViews(stores);
  const rowState = usePickedRowState(stores.rowState);
  const rowFilter = useCalendarRowFilter(stores);

  // `setViewFilter` is taken with `getState`, without a subscription, so this line does not make
  // the frame render again when the pick changes.
  const page = useViewPage('calendar', stores, stores.pick.getState().setViewFilter);
  const { address, viewBox, newView } = page;
  const { settling } = address;
  useCalendarVisit(stores, shown, settling);

  // Failure is tested before settling, and the month needs both to be false, so exactly one of the
  // three bodies shows. With `failed` and `settling` both true, the message appears and no
  // skeleton. The offline notice does not depend on this choice. The zone context is provided
  // twice because the dialogs and the filter button sit in separate parts of the tree.
  return (
    <MainShell
      {...CALENDAR_FRAME_SHAPE}
      sidebar={
        <CalendarSidebar
          settling={settling}
          failed={failed}
          onNewView={newView.making.openSourceChoice}
          onSelectUndated={(...line) => void stores.openClicked(...line)}
          offline={offline}
        />
      }
      overlays={
        <FieldZoneContext value={stores.zone}>
          <PageDialogs
            kind="calendar"
            stores={stores}
            page={page}
            loadViewBox={loadViewBox}
            loadViewMaking={loadViewMaking}
            onSaved={(...saved) => void afterCalendarViewSaved(stores, ...saved)}
            onDeleted={(deleted) => afterCalendarViewDeleted(stores, deleted)}
          />
          <ChooseCalendar />
        </FieldZoneContext>
      }
    >
      {offline && (
        <CalendarOfflineNotice
          wide={wide}
          viewIds={shown.pickedIds.length > 0 ? shown.pickedIds : shown.shownIds}
        />
      )}
      {wide && !failed && <CalendarBoardAlerts />}
      {failed && <ListsFailed line={CALENDAR_WORDS.feedFailed} startAnew={startAnew} />}
      {!failed && settling && <MonthSkeleton />}
      {!failed && !settling && (
        <CalendarFrameMonth
          wide={wide}
          offline={offline}
          filter={rowFilter}
          view={rowState}
          actions={
            <>
              <FieldZoneContext value={stores.zone}>
                <RowFilterButton filters={rowFilter} rowState={stores.rowState} disabled={offline} />
              </FieldZoneContext>
              <ViewSettingsButton
                label={viewSettingsLabel(VIEW_WORDS.calendar)}
                views={shown.inSidebarOrder}
                onOpen={viewBox.open}
              />
            </>
          }
        />
      )}
    </MainShell>
  );
}

/**
 * Reads the tables and views, and then follows the changes of others while the frame is mounted. `settling` is true until
 * it is known which views the address picks.
 */
function useCalendarVisit(stores: CalendarStores, shown: ShownCalendarViews, settling: boolean): void {
  // What `startCalendar` returns becomes the cleanup of the effect, which React runs on unmount
  // and before starting again with other stores. React runs the effects of a component in the
  // order they are declared, so this one precedes any `useEffect` in the hooks below.
  useEffect(() => startCalendar(stores), [stores]);
  useUndatedReads(stores, settling);

  // While the address is settling, `shownIds` may not match the final pick, so an empty list is
  // passed and no view is reported as on the screen. The result goes on to `useLiveCalendar`,
  // which ties the two hooks together.
  const rereadEnded = useKeptViewsOnScreen(useKeptViews(), 'calendar', settling ? [] : shown.shownIds);
  useLiveCalendar(stores, useLiveSources(), shown, rereadEnded);
}
