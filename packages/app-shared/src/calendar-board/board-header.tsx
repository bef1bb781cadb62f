/*
 * Shows the title of the month, a waiting notice, optional controls of the page and the buttons
 * that change the month. It keeps no state: the month, the waiting flag and the steps come from
 * the board, and each click goes straight back through a callback.
 */
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import { cn } from '@velmora/core/look/cn';
import { APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Spinner } from '@velmora/ui/status/spinner';
import type { ReactNode } from 'react';

export interface BoardHeaderProps {
  /**
   * Set as the id of the heading. The grid names its table by the same id, so both must receive
   * the same string.
   */
  titleId: string;
  title: string;
  /** The month is still being read. */
  isWaiting: boolean;
  /**
   * Only `undefined` leaves out the wrapper. With `null` an empty one would still take up a gap in
   * the row.
   */
  actions?: ReactNode;
  /**
   * Of the 22 units of height, 4 are padding at the top, so the buttons keep the 18 units that
   * they have without it. The grid places its weekdays by this height.
   */
  sticky: boolean;
  /**
   * Disables the button for today. It is worked out from the current date, so the button becomes
   * usable if midnight brings a new month while the old one is shown.
   */
  todayIsShown: boolean;
  onPrevious: () => void;
  onNext: () => void;
  onToday: () => void;
}

/**
 * The status element stays in the page while its content comes and goes, because screen readers
 * announce changes inside a live region that already exists.
 */
export function BoardHeader(props: BoardHeaderProps) {
  const { titleId, title, isWaiting, actions, sticky, todayIsShown, onPrevious, onNext, onToday } = props;
  return (
    <div
      data-test="board-header"
      className={cn(
        APP_MAIN_BACKGROUND,
        'flex h-18 items-center gap-2 rounded-t-xl',
        // The space above the buttons is part of the header, so that they stay under the pointer when the
        // page scrolls.
        sticky && 'sticky top-0 z-30 h-22 pt-4',
      )}
    >
      <h2 id={titleId} data-test="board-title" className="truncate text-xl font-semibold">
        {title}
      </h2>
      <div role="status" className="mr-auto shrink-0">
        {isWaiting && (
          // Shown only if the site is slow, because most months load at once.
          <span
            data-test="board-waiting"
            className="flex items-center gap-1.5 text-sm text-muted transition-opacity delay-300 starting:opacity-0"
          >
            <Spinner size="3.5" tone="quiet" />
            {CALENDAR_WORDS.loading}
          </span>
        )}
      </div>
      {actions !== undefined && (
        <div data-test="board-header-actions" className="flex items-center gap-2">
          {actions}
        </div>
      )}
      <div className="flex">
        <IconButton label={CALENDAR_WORDS.previousMonth} data-test="board-previous" onClick={onPrevious}>
          <Icon name="chevronLeft" />
        </IconButton>
        <IconButton label={CALENDAR_WORDS.nextMonth} data-test="board-next" onClick={onNext}>
          <Icon name="chevronRight" />
        </IconButton>
      </div>
      <Button
        variant="outline"
        size="toolbar"
        data-test="board-today"
        disabled={todayIsShown}
        onClick={onToday}
      >
        {CALENDAR_WORDS.today}
      </Button>
    </div>
  );
}
