import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { lastAct } from '@velmora/core/web/press/at-press';
import { scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import { useLayoutEffect, useRef, type RefObject } from 'react';
import type { ShownMonth } from './use-shown-month';

/**
 * Scrolls the page to the first week of a month that the person has just opened. The browser would stay at a week that
 * both months have, which may be the last one. Late in the month, the week of today may lie below the edge of the window.
 */
export function useMonthInView(
  board: RefObject<HTMLElement | null>,
  shown: ShownMonth,
  events: readonly CalendarEvent[],
): void {
  const opened = useRef<{ shown: ShownMonth; act: number } | null>(null);
  useLayoutEffect(() => {
    const element = board.current!;
    if (opened.current?.shown !== shown) {
      const isScrolled =
        element.firstElementChild!.getBoundingClientRect().top > element.getBoundingClientRect().top;
      if (opened.current && isScrolled) element.scrollIntoView();
      opened.current = { shown, act: lastAct().at };
    }
    // The weeks grow with their events, which arrive later.
    if (!shown.opensWithToday || lastAct().at !== opened.current.act) return;
    element.querySelector('[aria-current=date]')?.scrollIntoView({ block: 'nearest' });
    scrollToStartOfWeek(element);
  }, [board, shown, events]);
}

/** The dates stand at the top of a week, so a week that is cut off there would have none. */
function scrollToStartOfWeek(board: HTMLElement): void {
  const [weekdays, ...weeks] = board.querySelectorAll('[role=row]');
  const edge = weekdays!.getBoundingClientRect().bottom;
  const isCut = (week: Element) => {
    const { top, bottom } = week.getBoundingClientRect();
    return top < edge - 2 && bottom > edge + 2;
  };
  const first = weeks.findIndex(isCut);
  // The page may end before the next week reaches the top.
  for (const week of [weeks[first + 1], weeks[first]]) {
    if (week && weeks.some(isCut))
      scrollableAncestor(board)?.scrollBy(0, week.getBoundingClientRect().top - edge);
  }
}
