/*
 * Shows up to two messages above the month, one from the reads store and one from the event moves
 * store. Each has its own button: the first reads again, the second dismisses the failed move.
 * Both can be visible together, one below the other.
 */
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import { useFeedFailed } from '@velmora/hooks/calendar/calendar-reads';
import { useEventMoveFailure } from '@velmora/hooks/calendar/event-moves';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Alert } from '@velmora/ui/modal/alert';
import { useCalendar } from '../calendar-context';

/**
 * Turns pointer events back on for the message itself, because the wrapper around it turns them
 * off.
 */
const ALERT_CLASS = 'pointer-events-auto flex items-center gap-2 text-danger-ink shadow-md';

/** The messages for a failed read and a refused move. They cover the month, so that it does not move. */
export function CalendarBoardAlerts() {
  const { reads, eventMoves } = useCalendar().stores;
  const readLine = useFeedFailed(reads);
  const moveLine = useEventMoveFailure(eventMoves);
  if (!readLine && !moveLine) return null;

  // The wrapper is sticky with a height of zero, so it stays in view while the pane scrolls and
  // takes no space from the month. Without `pointer-events-none`, the area beside a message would
  // block clicks on the days below.
  return (
    <div className="pointer-events-none sticky top-2 z-35 h-0">
      <div className="flex flex-col items-center gap-2">
        {readLine && (
          <Alert tone="error" role="alert" data-test="feed-error" className={ALERT_CLASS}>
            <Icon name="alert" />
            {readLine}
            <Button variant="outline" size="toolbar" className="-my-1 -mr-1.5" onClick={reads.readAgain}>
              {CALENDAR_WORDS.retry}
            </Button>
          </Alert>
        )}
        {moveLine && (
          <Alert tone="error" role="alert" data-test="move-error" className={ALERT_CLASS}>
            <Icon name="alert" />
            {moveLine}
            <IconButton label={CALENDAR_WORDS.dismiss} onClick={eventMoves.dismiss} className="-my-1 -mr-1.5">
              <Icon name="x" />
            </IconButton>
          </Alert>
        )}
      </div>
    </div>
  );
}
