import { parseDate, type CalendarDate } from '@internationalized/date';
import { dayKeyIn } from '@velmora/core/calendar/zone-days';
import { localDayOf } from '@velmora/core/datetime/datetime-field';
import { useMemo } from 'react';
import { useNow } from './use-now';

/** The current day in a time zone, or in that of the device. */
export function useToday(zone?: string): CalendarDate {
  const key = useNow((now) => (zone ? dayKeyIn(now, zone) : localDayOf(now).toString()));
  return useMemo(() => parseDate(key), [key]);
}
