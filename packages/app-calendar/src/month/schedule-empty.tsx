import { RowFilterEmpty } from '@velmora/app-shared/custom-table/row-filter/row-filter-empty';
import type { CalendarFrameState } from '@velmora/core/calendar/frame-state';

interface ScheduleEmptyProps {
  empty: NonNullable<CalendarFrameState['empty']>;
  canClear: boolean;
  onClear: () => void;
}

/** Shown in place of the days if no event matches the filter or the picked Row State. */
export const ScheduleEmpty = ({ empty, ...filter }: ScheduleEmptyProps) =>
  empty.kind === 'filter' ? (
    <RowFilterEmpty {...filter} />
  ) : (
    <p data-test="row-state-empty" className="px-4 py-16 text-center text-muted">
      {empty.line}
    </p>
  );
