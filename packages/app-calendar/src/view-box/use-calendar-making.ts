/*
 * Creates the make flow for calendars and the state of its dialogs in one call, so that both work
 * on the same `flow`.
 */
import { useViewMaking } from '@velmora/app-shared/table-view/use-view-making';
import { useViewMakeFlow } from '@velmora/hooks/table-view/making/use-view-make-flow';
import { useCalendar } from '../calendar-context';

/** What 新增行事曆 opens, and what follows once the view is made. */
export function useCalendarMaking() {
  const { pick } = useCalendar().stores;
  // `pickedIds` reads the store when it is called, so it gives the picks of that moment, not those
  // of this render.
  const flow = useViewMakeFlow('calendar', {
    pickedIds: () => pick.getState().activeViewIds,
    pickAlone: pick.getState().setViewFilter,
  });
  return { flow, making: useViewMaking(flow) };
}

export type CalendarMaking = ReturnType<typeof useCalendarMaking>;
