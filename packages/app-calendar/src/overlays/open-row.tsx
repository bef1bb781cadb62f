/*
 * Connects the calendar's row box to the shared Row Modal. Hooks read the open row, its view, the
 * seed and the opening count from the box, and the modal's callbacks go back to the same box. A
 * separate notice covers the time in which a row is still being read.
 */
import { RowBeingRead } from '@velmora/app-shared/custom-data-modal/row-being-read';
import { PageRowModal } from '@velmora/app-shared/table-view/page-row-modal';
import {
  useCalendarOpenRow,
  useCalendarRowBoxCount,
  useCalendarRowBoxSeed,
  useCalendarRowBoxView,
  useCalendarTitleBeingRead,
} from '@velmora/hooks/calendar/calendar-row-box';
import { useCalendar } from '../calendar-context';

/** The Row Modal of the open row. */
export function OpenRow() {
  const { rowBox, refreshAll } = useCalendar().stores;
  const row = useCalendarOpenRow(rowBox);
  const view = useCalendarRowBoxView(rowBox);
  // Serves twice: as `boxKey` of the modal, and as the token that the callbacks below send back.
  const openCount = useCalendarRowBoxCount(rowBox);
  const seed = useCalendarRowBoxSeed(rowBox);
  // Null means that no row is being read. The check below compares with null, so an empty title
  // still shows the notice.
  const titleBeingRead = useCalendarTitleBeingRead(rowBox);

  return (
    <>
      {titleBeingRead !== null && <RowBeingRead title={titleBeingRead} onClose={rowBox.stopReading} />}
      <PageRowModal
        kind="calendar"
        rowBox={rowBox.store}
        onLinkedRowSaved={refreshAll}
        box={
          row && {
            boxKey: openCount,
            row,
            view,
            calendar: seed,
            // The count identifies this dialog. If its saves end late, it must not close one that was opened since.
            onClose: () => rowBox.close(openCount),
            // The count goes along here as well, so the box can tell to which opening the fresh
            // row belongs.
            onUpdated: (fresh) => rowBox.updated(fresh, openCount),
            onTogglePin: () => void rowBox.togglePin(),
            onArchive: rowBox.leave.archive,
            onUnarchive: rowBox.leave.unarchive,
            onTrash: rowBox.leave.trash,
          }
        }
      />
    </>
  );
}
