import { RowModalStack } from '@velmora/app-shared/custom-data-modal/row-modal-stack';
import { useUnreadRowToast } from '@velmora/app-shared/table-view/use-unread-row-toast';
import { tablesOfferedBy } from '@velmora/core/table-view/new-row-views';
import {
  useCalendarOpenRow,
  useCalendarRowBoxCount,
  useCalendarRowBoxSeed,
  useCalendarRowBoxView,
} from '@velmora/hooks/calendar/calendar-row-box';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { listedProjects, listedViews, useViewList } from '@velmora/hooks/table-view/view-list';
import { useMemo, useState } from 'react';
import { useCalendar } from '../calendar-context';

/** The Row Modal of the open row, and above it those of its linked rows. */
export function OpenRow() {
  const { rowBox, tableList, queryClient, refreshAll } = useCalendar().stores;
  const row = useCalendarOpenRow(rowBox);
  useUnreadRowToast(rowBox.store);
  const view = useCalendarRowBoxView(rowBox);
  const openCount = useCalendarRowBoxCount(rowBox);
  const seed = useCalendarRowBoxSeed(rowBox);
  const tables = useTableListTables(tableList);
  const { data: list } = useViewList('calendar');
  const offered = useMemo(() => tablesOfferedBy(list?.data ?? [], tables), [list, tables]);
  const [views] = useState(() => ({
    listed: () => listedViews(queryClient, 'calendar'),
    projects: () => listedProjects(queryClient, 'calendar'),
  }));

  return (
    <RowModalStack
      kind="calendar"
      views={views}
      onLinkedRowSaved={refreshAll}
      pageBox={
        row && {
          boxKey: openCount,
          row,
          view,
          tables,
          offered,
          calendar: seed,
          // Of this opening: a box that ends its saves late must not touch the one that was opened since.
          onClose: () => rowBox.close(openCount),
          onUpdated: (fresh) => rowBox.updated(fresh, openCount),
          onTogglePin: () => void rowBox.togglePin(),
          onArchive: rowBox.leave.archive,
          onUnarchive: rowBox.leave.unarchive,
          onTrash: rowBox.leave.trash,
        }
      }
    />
  );
}
