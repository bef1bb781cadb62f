import { OfflineViewBanner } from '@velmora/app-shared/table-view/offline-view-banner';
import { cn } from '@velmora/core/look/cn';
import { OFFLINE_VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { useFeedNotKept } from '@velmora/hooks/calendar/calendar-reads';
import { useCalendar } from '../calendar-context';

interface CalendarOfflineNoticeProps {
  wide: boolean;
  /** The ids of the views on the screen. */
  viewIds: readonly string[];
}

/**
 * Says that the calendar shows data stored on this device, and whether that includes the visible month. The list of a
 * narrow window shows no month, and ends with the last stored days. Shown only offline.
 */
export function CalendarOfflineNotice({ wide, viewIds }: CalendarOfflineNoticeProps) {
  const isNotKept = useFeedNotKept(useCalendar().stores.reads);
  return (
    // The negative margin cancels the padding of the pane, so that the lines reach its edges.
    <div className={cn('-mx-4', !wide && '-mt-4 mb-4')}>
      <OfflineViewBanner kind="calendar" viewIds={viewIds} />
      {wide && isNotKept && (
        <p
          role="status"
          data-test="month-not-kept"
          className="border-b border-line bg-warning-wash px-4 py-2 text-warning-ink"
        >
          {OFFLINE_VIEW_WORDS.monthNotKept}
        </p>
      )}
    </div>
  );
}
