import * as v from 'valibot';
import { shortTitle } from '../custom-data/row/row-label';
import { idAsText } from '../http/endpoint';

const right = v.nullish(v.boolean(), false);

/** A row as it appears in one Calendar View. A row that appears in two views is two events. */
export const calendarEventShape = v.object({
  /** An id for the row in this view. */
  id: idAsText,
  title: v.pipe(v.nullish(v.string(), ''), v.transform(shortTitle)),
  /** `start` and `end` are instants. `end` is null if the event has none. */
  start: v.string(),
  end: v.nullish(v.string(), null),
  /** The colour of the row's option in the field that is set as 行事曆顏色. */
  color: v.fallback(v.nullish(v.string(), null), null),
  extendedProps: v.object({
    rowId: idAsText,
    /** The field that is set as 行事曆欄位. It holds the event's time. */
    fieldId: v.number(),
    viewId: idAsText,
    isRange: right,
    /**
     * True for a range within one day, which cannot be extended to others. Set by the page, from the field's settings.
     */
    isWithinDay: v.optional(v.boolean()),
    /** Whether the person may move it. */
    editable: right,
    canDeleteForever: right,
  }),
});

export type CalendarEvent = v.InferOutput<typeof calendarEventShape>;
