import { ViewMaking } from '@velmora/app-shared/table-view/making/view-making';
import { calendarFieldsRequirement, calendarSeedField } from '@velmora/core/calendar/new-calendar-table';
import { VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { CalendarViewBox } from './calendar-view-box';
import type { CalendarMaking } from './use-calendar-making';

/** A view that is not saved yet can neither be deleted nor published. */
const nothingToTake = () => {};

export const CalendarViewMaking = (making: CalendarMaking) => (
  <ViewMaking
    {...making}
    word={VIEW_WORDS.calendar}
    templates="calendar"
    seed={calendarSeedField()}
    requires={calendarFieldsRequirement}
    renderBox={({ table }, close, onSaved) => (
      <CalendarViewBox
        view={null}
        table={table}
        onSaved={onSaved}
        onDeleted={nothingToTake}
        onPublished={nothingToTake}
        onClose={close}
      />
    )}
  />
);
