/*
 * Fills the shared `ViewMaking` dialogs with what a calendar needs: a seed field, a requirement on
 * the fields, and the same extension that the settings of an existing calendar use.
 */
import { ViewMaking } from '@velmora/app-shared/table-view/making/view-making';
import type { NewView } from '@velmora/app-shared/table-view/use-view-page';
import { calendarFieldsRequirement, calendarSeedField } from '@velmora/core/calendar/new-calendar-table';
import { CALENDAR_VIEW_BOX } from './calendar-view-box';

/** The dialogs of 新增行事曆. */
const CalendarViewMaking = (newView: NewView<'calendar'>) => (
  <ViewMaking
    {...newView}
    kind="calendar"
    extension={CALENDAR_VIEW_BOX}
    seed={calendarSeedField()}
    requires={calendarFieldsRequirement}
  />
);

export default CalendarViewMaking;
