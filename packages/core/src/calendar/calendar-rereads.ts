import { pickedAffixes } from '../custom-table/field-layout/field-affix';
import type { CalendarView } from '../table-view/table-view';
import type { CalendarScope } from './calendar-requests';

/** Changes with the Row Filters and the Row State that a calendar is read with. */
export const calendarListKey = ({ filter, rowState }: Omit<CalendarScope, 'viewIds'>): string =>
  JSON.stringify([rowState, filter]);

/** Changes with all that a calendar is read with. Whatever shows its rows then reads them again by itself. */
export const calendarFeedKey = (scope: CalendarScope): string =>
  JSON.stringify([scope.viewIds, calendarListKey(scope)]);

/** Changes when a view's events look different, but not when the view was only renamed. */
export const calendarEventLooks = (views: readonly CalendarView[]): string =>
  JSON.stringify(
    views.map((view) => [
      view.id,
      view.calendar_field_id,
      view.calendar_title_picks,
      pickedAffixes(view.calendar_title_picks, view.field_layout),
      view.calendar_color_field_id,
    ]),
  );

export interface ViewSaveOutcome {
  /** The save changed the table's fields, or who may open the view. */
  savedMore: boolean;
  /** It changed who may see which cards or choices. */
  rowsChanged: boolean;
  looksChanged: boolean;
  feedKeyMoved: boolean;
}

export const eventsReadAfterViewSave = (outcome: ViewSaveOutcome): boolean =>
  (outcome.savedMore || outcome.rowsChanged || outcome.looksChanged) && !outcome.feedKeyMoved;

/**
 * With no view picked the calendar shows them all, so it showed the deleted one. If the deleted view was picked, the
 * key of the feed changes, which reads the events already.
 */
export const eventsReadAfterViewDelete = (seen: { nonePicked: boolean; feedKeyMoved: boolean }): boolean =>
  seen.nonePicked && !seen.feedKeyMoved;
