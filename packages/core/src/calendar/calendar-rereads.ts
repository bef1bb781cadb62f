import { pickedAffixes } from '../custom-table/field-layout/field-affix';
import type { CalendarView } from '../table-view/table-view';
import type { CalendarScope } from './calendar-requests';

/** A text that changes with the filters and the row state. */
export const calendarListKey = ({ filter, rowState }: Omit<CalendarScope, 'viewIds'>): string =>
  JSON.stringify([rowState, filter]);

/**
 * A text that changes with everything that decides which events are read. Components that show events read them again
 * when it changes.
 */
export const calendarFeedKey = (scope: CalendarScope): string =>
  JSON.stringify([scope.viewIds, calendarListKey(scope)]);

/** A text that changes when the events of a view look different, but not when the view was only renamed. */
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
  /** The save changed the fields of the table, or who may open the view. */
  savedMore: boolean;
  /** The save changed which fields and options people may see or edit in the view. */
  rowsChanged: boolean;
  looksChanged: boolean;
  feedKeyMoved: boolean;
}

/** Whether the caller must read the events again. If `feedKeyMoved`, the components do that by themselves. */
export const eventsReadAfterViewSave = (outcome: ViewSaveOutcome): boolean =>
  (outcome.savedMore || outcome.rowsChanged || outcome.looksChanged) && !outcome.feedKeyMoved;

/**
 * While no view is picked the calendar shows all of them, so it also showed the deleted one. If the deleted view was
 * picked, the pick changes, and the events are read again because of that.
 */
export const eventsReadAfterViewDelete = (seen: { nonePicked: boolean; feedKeyMoved: boolean }): boolean =>
  seen.nonePicked && !seen.feedKeyMoved;
