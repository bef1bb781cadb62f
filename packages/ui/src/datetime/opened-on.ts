import type { CalendarDate } from '@internationalized/date';
import { localDayOf, type PickedDate } from '@velmora/core/datetime/datetime-field';
import { dayOf } from '@velmora/core/datetime/datetime-picker-value';

/** What a calendar shows as its picker opens. Today is read each time: a picker may stay on screen overnight. */
export function openedOn(start: PickedDate | null): { today: CalendarDate; month: CalendarDate } {
  const today = localDayOf(new Date());
  return { today, month: dayOf(start) ?? today };
}
