import { shortTitle } from '../custom-data/row/row-label';
import type { RowPatch } from '../custom-data/row/row-patch';
import { datetimeValueOf } from '../custom-table/field-input/datetime-value';
import type { CalendarEvent } from './calendar-event';

/**
 * The event after a change of its row. Null if the row has no time any more. If the event's title also shows fields, the
 * site puts it together.
 */
export function changedEvent(
  event: CalendarEvent,
  { title, field_values: values = {} }: RowPatch,
  titlePicks: readonly string[],
): CalendarEvent | null {
  const { fieldId } = event.extendedProps;
  const retitled =
    title !== undefined && titlePicks.join() === 'title'
      ? { ...event, title: shortTitle(title ?? '') }
      : event;
  if (!(fieldId in values)) return retitled;
  const time = datetimeValueOf(values[fieldId]);
  if (time === null) return null;
  return { ...retitled, ...(typeof time === 'string' ? { start: time, end: null } : time) };
}
