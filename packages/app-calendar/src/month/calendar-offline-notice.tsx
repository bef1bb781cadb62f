import { OfflineViewBanner } from '@velmora/app-shared/table-view/offline-view-banner';
import { cn } from '@velmora/core/look/cn';
import { OFFLINE_VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { useFeedNotKept } from '@velmora/hooks/calendar/calendar-reads';
import { useCalendar } from '../calendar-context';

interface CalendarOfflineNoticeProps {
  wide: boolean;
  /** The views on screen. */
  viewIds: readonly string[];
}

/** Says that the calendar reads from this device, and whether it keeps the month in view. Drawn offline alone. */
export function CalendarOfflineNotice({ wide, viewIds }: CalendarOfflineNoticeProps) {
  const isNotKept = useFeedNotKept(useCalendar().stores.reads);
  return (
    // Takes back the padding of the pane, so that the lines reach its edges.
    <div className={cn('-mx-4', !wide && '-mt-4 mb-4')}>
      <OfflineViewBanner kind="calendar" viewIds={viewIds} />
      {isNotKept && (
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
