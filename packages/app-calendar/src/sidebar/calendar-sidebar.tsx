/*
 * Builds the sidebar from the picked views, the undated rows and the button for a new row.
 * `CalendarSidebar` passes the page's state down, while `useNewRowButton` and `Undated` read the
 * stores of the calendar context themselves. If the tables or views failed to load, the frame
 * stays and its content and the new-row button are left out.
 */
import { PickedViews } from '@velmora/app-shared/table-view/listed-views';
import { ViewSidebar } from '@velmora/app-shared/table-view/view-sidebar';
import { calendarNewRow } from '@velmora/core/calendar/calendar-new-row';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import { failedRead } from '@velmora/core/async/read';
import { useTableListTables, useTableRightsKnown } from '@velmora/hooks/custom-table/use-table-list';
import { useUndated } from '@velmora/hooks/calendar/calendar-reads';
import { usePickedRowState } from '@velmora/hooks/table-view/row-state-store';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useCalendar } from '../calendar-context';
import { UndatedList, type UndatedListProps } from './undated-list';

interface CalendarSidebarProps {
  /** True until it is known which views the address picks. */
  settling: boolean;
  /** True if the tables or views could not be read. The page shows the message in place of the month. */
  failed: boolean;
  /**
   * Starts the creation of a view. The sidebar is told with `canCreate` that this is not possible
   * offline.
   */
  onNewView: () => void;
  onSelectUndated: UndatedListProps['onSelect'];
  offline?: boolean;
}

/** The views, the rows without a date, and the round buttons that create a view or a row. */
export function CalendarSidebar({
  settling,
  failed,
  onNewView,
  onSelectUndated,
  offline = false,
}: CalendarSidebarProps) {
  const { stores } = useCalendar();
  // Called even if `failed` is true, because a hook must not depend on a condition. The result is
  // dropped below in that case.
  const newRow = useNewRowButton(offline);
  return (
    <ViewSidebar
      kind="calendar"
      label={CALENDAR_WORDS.openList}
      canCreate={!offline}
      onNewView={onNewView}
      newRow={!failed && newRow}
      className="space-y-3"
    >
      {!failed && (
        <>
          <PickedViews
            kind="calendar"
            pick={stores.pick}
            settling={settling}
            offline={offline}
            allWords={CALENDAR_WORDS.allCalendars}
          />
          <Undated onSelect={onSelectUndated} />
        </>
      )}
    </ViewSidebar>
  );
}

/**
 * Returns the button, or false if `calendarNewRow` decides against showing it. A button that is
 * shown can still carry a reason in `blockedBy`.
 */
function useNewRowButton(offline: boolean) {
  const { newEvent, rowState, tableList } = useCalendar().stores;
  const { data: list } = useViewList('calendar');
  // The hooks in this object run on each render. In `isKnown`, the hook must stay first in the
  // chain, or `&&` could skip it. A list that came from the device does not count as known.
  const { showsNewRow, blockedBy } = calendarNewRow({
    views: list?.data ?? [],
    tables: useTableListTables(tableList),
    rowState: usePickedRowState(rowState),
    isKnown: useTableRightsKnown(tableList) && list !== undefined && !list.from_device,
    isOnline: !offline,
  });
  return (
    showsNewRow && (
      <CreateRoundButton
        label="新增資料"
        blockedBy={blockedBy}
        data-test="new-event"
        onClick={newEvent.getState().startBlank}
      />
    )
  );
}

/**
 * Shows the rows without a date, an error with a retry, or nothing.
 */
function Undated({ onSelect }: Pick<UndatedListProps, 'onSelect'>) {
  const { undated, reads, unsaved } = useCalendar().stores;
  const { rows, lineCount, failed, tail } = useUndated(undated, reads, unsaved);
  const { data: list } = useViewList('calendar');
  // Comes before the check for no rows, so a failure without rows shows its message instead of an
  // empty space. Its retry calls `reload`, whereas the list below gets `retry`.
  if (failed) {
    return (
      <div className="border-t border-line px-2 pt-3">
        <ReadFailed
          read={failedRead(failed, () => void undated.reload())}
          againWords={CALENDAR_WORDS.retry}
          data-test="undated-error"
        />
      </div>
    );
  }
  // Leaves out the whole section, so no empty list is drawn. Below, `rows.length` stands in for
  // the count if `lineCount` is null or undefined; a count of 0 would be kept.
  if (rows.length === 0) return null;
  return (
    <UndatedList
      lines={rows}
      count={lineCount ?? rows.length}
      tail={tail}
      onMore={() => void undated.readMore()}
      onRetry={() => void undated.retry()}
      views={list?.data ?? []}
      onSelect={onSelect}
    />
  );
}
