import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { leavingRowWords } from '@velmora/core/custom-data/rows-list/leaving-row-words';
import { rowLabel } from '@velmora/core/custom-data/row/row-label';
import { datetimeValueOf } from '@velmora/core/custom-table/field-input/datetime-value';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import type { ListInUse } from '../list-in-use/list-in-use';
import { isInWindow } from './moved-rows';

/** The events of rows that were created or changed here. If the filter leaves them out, they stay for some seconds. */
export interface StayingEvents {
  saved(row: CustomDataRow, view: CalendarView): void;
  /** Called when the person removes the row. */
  removed(rowId: string): void;
  /** Called when other views, filters or rows are requested. */
  forget(): void;
  /** Adds the events that a response lacks. Both times are those of its request. */
  addTo(events: CalendarEvent[], start: string, end: string): CalendarEvent[];
}

export function createStayingEvents(inUse: Pick<ListInUse, 'isBusy' | 'oweOrder'>): StayingEvents {
  const saved = new Map<string, CalendarEvent>();

  return {
    saved(row, view) {
      const event = leavingEventOf(row, view);
      if (event) saved.set(row.id, event);
      else saved.delete(row.id);
    },
    removed: (rowId) => void saved.delete(rowId),
    forget: () => saved.clear(),
    addTo(events, start, end) {
      if (!inUse.isBusy()) saved.clear();
      const answered = new Set(events.map(({ extendedProps: { rowId } }) => rowId));
      const left = [...saved].flatMap(([id, event]) =>
        !answered.has(id) && isInWindow(event, { start, end }) ? [event] : [],
      );
      if (left.length === 0) return events;
      inUse.oweOrder();
      return [...events, ...left];
    },
  };
}

function leavingEventOf(row: CustomDataRow, view: CalendarView): CalendarEvent | null {
  const fieldId = view.calendar_field_id;
  if (fieldId === null) return null;
  const value = datetimeValueOf(row.field_values[fieldId]);
  if (value === null) return null;
  const { start, end } = typeof value === 'string' ? { start: value, end: null } : value;
  return {
    id: `leaving ${row.id}`,
    title: `${rowLabel(row)}（${leavingRowWords({ hasLeft: true, isGrouped: false, isNarrowed: true })}）`,
    start,
    end,
    color: null,
    extendedProps: {
      rowId: row.id,
      fieldId,
      viewId: view.id,
      isRange: typeof value !== 'string',
      editable: false,
      canDeleteForever: false,
    },
  };
}
