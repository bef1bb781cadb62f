import * as v from 'valibot';
import { idAsText } from '../http/endpoint';

const right = v.nullish(v.boolean(), false);

/** A row as one Calendar View draws it. A row that two views draw is two events. */
export const calendarEventShape = v.object({
  /** Names the view and the row together. */
  id: idAsText,
  title: v.nullish(v.string(), ''),
  /** Instants. An event without an end has only begun. */
  start: v.string(),
  end: v.nullish(v.string(), null),
  /** The colour of the option that the row has in the view's 行事曆顏色. */
  color: v.fallback(v.nullish(v.string(), null), null),
  extendedProps: v.object({
    rowId: idAsText,
    /** The view's 行事曆欄位, which holds the event's time. */
    fieldId: v.number(),
    viewId: idAsText,
    isRange: right,
    /** A range that may not leave its day. The page knows it from the field. */
    isWithinDay: v.optional(v.boolean()),
    /** Whether the reader may move it. */
    editable: right,
    canDeleteForever: right,
  }),
});

export type CalendarEvent = v.InferOutput<typeof calendarEventShape>;
