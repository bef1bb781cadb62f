/*
 * Carries the visit and its stores from the calendar's root component to the components below it;
 * without a provider the value is null.
 */
import type { Visit } from '@velmora/app-shared/table-view/addressed-page';
import type { CalendarStores } from '@velmora/hooks/calendar/calendar-stores';
import { useRequiredContext } from '@velmora/hooks/shared/use-required-context';
import { createContext } from 'react';

export const CalendarContext = createContext<Visit<CalendarStores> | null>(null);

export const useCalendar = () => useRequiredContext(CalendarContext, 'CalendarApp');
