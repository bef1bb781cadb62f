import type { RowState } from '../custom-table/row-filter/row-state';

const EMPTY_STATE_LINES = { archive: '沒有封存的行程。', trash: '垃圾桶裡沒有行程。' };

export interface CalendarFrameState {
  /** Whether a new event can be made by clicking or dragging in the month. */
  rangePicking: boolean;
  /** The message for an empty calendar. Null for the usual one of a list without events. */
  empty: { kind: 'filter' } | { kind: 'row-state'; line: string } | null;
}

/** `filterCount` is the number of active filter conditions. */
export function calendarFrameState(filterCount: number, rowState: RowState): CalendarFrameState {
  if (filterCount > 0) return { rangePicking: rowState === 'rows', empty: { kind: 'filter' } };
  if (rowState === 'rows') return { rangePicking: true, empty: null };
  return { rangePicking: false, empty: { kind: 'row-state', line: EMPTY_STATE_LINES[rowState] } };
}
