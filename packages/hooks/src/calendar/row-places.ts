import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import type { UndatedLine } from '@velmora/core/calendar/calendar-requests';
import { changedEvent } from '@velmora/core/calendar/changed-event';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { rowLabel } from '@velmora/core/custom-data/row/row-label';
import { rowWith, type RowPatch, type RowPatches } from '@velmora/core/custom-data/row/row-patch';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { seesEntry } from '@velmora/core/custom-table/table/field-access';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { UnsavedRows } from '../custom-data/unsaved-rows/unsaved-rows';
import { timeOf } from './moved-rows';

/** What a view shows of a row: an event, or a line of the rows without a date. */
export type PlacedRow = CalendarEvent | UndatedLine;
type List = 'events' | 'undated';

interface RowPlacesState {
  /** By `placeKey`, the rows of the picked views as they were last read. */
  known: ReadonlyMap<string, PlacedRow>;
  /** By id, the rows that were saved last, and when. */
  saved: ReadonlyMap<string, { row: CustomDataRow; at: number }>;
  /** When the newest reads that have ended were sent. */
  readAt: Record<List, number>;
}

/**
 * Shows each row in the place of its newest time, although the site still has it elsewhere while the change is being
 * saved: on its new day, or among the rows without a date.
 */
export interface RowPlaces {
  store: StoreApi<RowPlacesState>;
  /**
   * Must be called before a read is sent. The returned function must be called with the rows of the response.
   * `shown` are the events among them that the screen gets unchanged.
   */
  reading(list: List): (rows: readonly PlacedRow[], shown?: readonly CalendarEvent[]) => void;
  /** Must be called with each saved row, because what is on the screen may have been read before. */
  saved(row: CustomDataRow): void;
  /** Must be called when other views, filters or rows are requested. */
  forget(): void;
  /** Returns the events as they are after the changes since they were read, and those that are being saved. */
  events(read: CalendarEvent[], state?: RowPlacesState, patches?: RowPatches): CalendarEvent[];
  /** The same for the rows without a date. */
  undated(read: readonly UndatedLine[], state?: RowPlacesState, patches?: RowPatches): readonly UndatedLine[];
}

/** How many saved rows are kept. Before there are more, everything on the screen was read again. */
const MOST_SAVED = 100;

export const isEvent = (place: PlacedRow): place is CalendarEvent => 'extendedProps' in place;
const rowIdOf = (place: PlacedRow) => (isEvent(place) ? place.extendedProps.rowId : place.id);
const viewIdOf = (place: PlacedRow) => (isEvent(place) ? place.extendedProps.viewId : place.viewId);
const placeKey = (place: PlacedRow) => `${viewIdOf(place)}:${rowIdOf(place)}`;

export function createRowPlaces(
  unsaved: Pick<UnsavedRows, 'store'>,
  viewOf: (viewId: string) => CalendarView | undefined,
  fieldOf: (fieldId: number) => CustomTableField | undefined,
): RowPlaces {
  const store = createStore<RowPlacesState>(() => ({
    known: new Map(),
    saved: new Map(),
    readAt: { events: 0, undated: 0 },
  }));
  /** Increases with each read that is sent and each save that has ended, to tell which came first. */
  let moment = 0;
  let forgottenAt = 0;
  const eventReadAt = new WeakMap<CalendarEvent, number>();

  const timeFieldIdOf = (place: PlacedRow) => viewOf(viewIdOf(place))?.calendar_field_id ?? null;
  /** What was changed of the row since the moment `since`. */
  const changeOf = (
    place: PlacedRow,
    since: number,
    { saved }: RowPlacesState,
    patches: RowPatches,
  ): RowPatch | undefined => {
    const [save, patch] = [saved.get(rowIdOf(place)), patches.get(rowIdOf(place))];
    if (!save || save.at <= since) return patch;
    const { row } = save;
    const fieldId = timeFieldIdOf(place);
    // The site leaves out empty fields, but also those that the person may not see.
    const isSeen = fieldId !== null && seesEntry(row.field_access, fieldTokenOf(fieldId));
    const field_values = { ...(isSeen && { [fieldId]: null }), ...row.field_values };
    return rowWith<RowPatch>({ ...row, field_values }, patch);
  };
  /** The time that a change gives the row. Undefined if the change leaves it as it was. */
  const newTimeOf = (place: PlacedRow, change: RowPatch | undefined) => {
    const fieldId = timeFieldIdOf(place) ?? '';
    const values = change?.field_values ?? {};
    return fieldId in values ? timeOf(values[fieldId]) : undefined;
  };
  const retimed = (event: CalendarEvent, change: RowPatch) =>
    changedEvent(event, change, viewOf(event.extendedProps.viewId)?.calendar_title_picks ?? []) ?? [];
  /** The rows that were changed and are missing in a list, to which they may now belong. */
  const missingIn = (
    listed: readonly PlacedRow[],
    { known, saved }: RowPlacesState,
    patches: RowPatches,
  ): PlacedRow[] => {
    const keys = new Set(listed.map(placeKey));
    return [...known].flatMap(([key, place]) =>
      (saved.has(rowIdOf(place)) || patches.has(rowIdOf(place))) && !keys.has(key) ? [place] : [],
    );
  };

  return {
    store,
    reading(list) {
      const sentAt = ++moment;
      return (rows, shown = []) => {
        for (const event of shown) eventReadAt.set(event, sentAt);
        if (sentAt < forgottenAt) return;
        store.setState(({ known, readAt }) => ({
          known: new Map([...known, ...rows.map((row) => [placeKey(row), row] as const)]),
          readAt: { ...readAt, [list]: Math.max(readAt[list], sentAt) },
        }));
      };
    },
    saved(row) {
      moment++;
      store.setState(({ saved }) => {
        const others = [...saved].filter(([id]) => id !== row.id).slice(1 - MOST_SAVED);
        return { saved: new Map([...others, [row.id, { row, at: moment }]]) };
      });
    },
    forget() {
      forgottenAt = ++moment;
      store.setState({ known: new Map() });
    },
    events(read, state = store.getState(), patches = unsaved.store.getState().patches) {
      if (state.saved.size + patches.size === 0) return read;
      return [
        ...read.flatMap((event) => {
          const change = changeOf(event, eventReadAt.get(event) ?? 0, state, patches);
          return change ? retimed(event, change) : event;
        }),
        ...missingIn(read, state, patches).flatMap((place) => {
          const change = changeOf(place, state.readAt.events, state, patches);
          if (!change || !newTimeOf(place, change)) return [];
          return retimed(
            isEvent(place) ? place : eventOfLine(place, fieldOf(timeFieldIdOf(place) ?? 0)),
            change,
          );
        }),
      ];
    },
    undated(read, state = store.getState(), patches = unsaved.store.getState().patches) {
      if (state.saved.size + patches.size === 0) return read;
      const newTime = (place: PlacedRow) =>
        newTimeOf(place, changeOf(place, state.readAt.undated, state, patches));
      const cleared = missingIn(read, state, patches).filter((place) => newTime(place) === null);
      // They come first, because the end of the list may not be read yet.
      return [
        ...cleared.map((place) => (isEvent(place) ? lineOfEvent(place) : place)),
        ...read.filter((line) => !newTime(line)),
      ];
    },
  };
}

const eventOfLine = (line: UndatedLine, timeField: CustomTableField | undefined): CalendarEvent => ({
  id: placeKey(line),
  title: rowLabel(line),
  start: '',
  end: null,
  color: null,
  extendedProps: {
    rowId: line.id,
    fieldId: timeField?.id ?? 0,
    viewId: line.viewId,
    isRange: timeField?.datetime_mode === 'range',
    isWithinDay: timeField?.datetime_same_day,
    // The person has just set the time of this event, so they may also move it.
    editable: true,
    canDeleteForever: false,
  },
});

const lineOfEvent = ({ title, extendedProps: { rowId, viewId } }: CalendarEvent): UndatedLine => ({
  id: rowId,
  title,
  shows_title: true,
  viewId,
});
