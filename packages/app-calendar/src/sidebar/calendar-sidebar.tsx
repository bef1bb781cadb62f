import { calendarNewRow } from '@velmora/core/calendar/calendar-new-row';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import { cornerRoomClass } from '@velmora/core/layout/corner-room';
import { newViewLabel, VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { usePickedRowState } from '@velmora/hooks/table-view/row-state-store';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { Icon } from '@velmora/ui/button/icon';
import { useStore } from 'zustand';
import { useCalendar } from '../calendar-context';
import { ListedCalendars } from './listed-calendars';
import { UndatedFailed, UndatedList, type UndatedListProps } from './undated-list';

interface CalendarSidebarProps {
  /** The address still decides which views are picked. */
  settling: boolean;
  onNewView: () => void;
  onSelectUndated: UndatedListProps['onSelect'];
  offline?: boolean;
}

/** The views, the rows without a date, and over both the round buttons that make a view or a row. */
export function CalendarSidebar({
  settling,
  onNewView,
  onSelectUndated,
  offline = false,
}: CalendarSidebarProps) {
  const buttons = useCornerButtons(onNewView);
  const shownButtons = offline ? [] : buttons;
  return (
    <>
      <nav
        aria-label={CALENDAR_WORDS.openList}
        className={`min-h-0 flex-1 space-y-3 overflow-y-auto px-2 pt-2 ${cornerRoomClass(shownButtons.length)}`}
      >
        <ListedCalendars settling={settling} offline={offline} />
        <Undated onSelect={onSelectUndated} />
      </nav>
      {shownButtons.length > 0 && (
        <div data-test="corner-buttons" className="absolute right-5 bottom-5 flex flex-col gap-3">
          {shownButtons}
        </div>
      )}
    </>
  );
}

function useCornerButtons(onNewView: () => void) {
  const { newEvent, rowState, tableList } = useCalendar().stores;
  const { data: list } = useViewList('calendar');
  const { showsNewRow, heldTip } = calendarNewRow({
    views: list?.data ?? [],
    tables: useTableListTables(tableList),
    rowState: usePickedRowState(rowState),
  });
  return [
    <CreateRoundButton
      key="view"
      label={newViewLabel(VIEW_WORDS.calendar)}
      icon={<Icon name="calendar" />}
      data-test="new-view"
      onClick={onNewView}
    />,
    showsNewRow && (
      <CreateRoundButton
        key="row"
        label="新增資料"
        heldLine={heldTip}
        data-test="new-event"
        onClick={newEvent.getState().startBlank}
      />
    ),
  ].filter(Boolean);
}

function Undated({ onSelect }: Pick<UndatedListProps, 'onSelect'>) {
  const { undated } = useCalendar().stores;
  const { rows, lineCount, failed, tail } = useStore(undated.store);
  const { data: list } = useViewList('calendar');
  if (failed) {
    return (
      <div className="border-t border-line pt-2">
        <UndatedFailed line={failed} test="undated-error" onRetry={() => void undated.reload()} />
      </div>
    );
  }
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
