import { createVisitContext, useVisit, type Visit } from '@velmora/app-shared/table-view/visit-context';
import type { CalendarStores } from '@velmora/hooks/calendar/calendar-stores';

export const CalendarContext = createVisitContext<CalendarStores>();

export const useCalendar = (): Visit<CalendarStores> => useVisit(CalendarContext);
