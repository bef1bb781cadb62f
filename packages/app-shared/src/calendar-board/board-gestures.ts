import { parseDate } from '@internationalized/date';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import {
  movedEventOf,
  stretchedEventOf,
  toEventChange,
  type EventChange,
} from '@velmora/core/calendar/event-change';
import { eventDayKeysOf, eventDaysOf } from '@velmora/core/calendar/event-days';
import type { WeekBar } from '@velmora/core/calendar/week-bars';
import { dayKeyOf, dayKeysBetween, dayNumberOf, startOfDayIn } from '@velmora/core/calendar/zone-days';
import { trackDrag, type DragPoint } from '@velmora/core/web/pointer/track-drag';
import { trackPointer } from '@velmora/core/web/pointer/track-pointer';
import type { PickedRange } from '@velmora/hooks/calendar/new-event';
import type { PointerEvent } from 'react';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface BoardEditing {
  /** Whether days can be picked by pressing and dragging. */
  rangePicking: boolean;
  onRangeSelected(range: PickedRange): void;
  /** Must pass the event with its new time to the board. */
  onEventChanged(change: EventChange): void;
}

/** A bar that is being dragged to other days. */
export interface MovingBar {
  kind: 'move';
  event: CalendarEvent;
  /** The day under the pointer, and the days of the event if it were dropped now. */
  day: string | null;
  days: string[];
  /** The position of its copy in the window. */
  left: number;
  top: number;
  width: number;
}

/** An event whose end is being dragged, with the length that it would have if it were dropped now. */
export interface StretchedBar {
  kind: 'stretch';
  event: CalendarEvent;
  days: string[];
}

/** Days picked for a new event. They stay marked after the release, until the next press. */
export interface PickedDays {
  kind: 'pick';
  days: string[];
  /** Whether the pointer is still down. */
  held: boolean;
}

export type Gesture = MovingBar | StretchedBar | PickedDays;

/** Read again at each step, because others may change the board meanwhile. */
export interface EditedBoard {
  editing: BoardEditing | undefined;
  zone: string;
  dayKeys: readonly string[];
  events: readonly CalendarEvent[];
}

type Press = PointerEvent<HTMLElement>;

export interface BoardGestures {
  store: StoreApi<{ gesture: Gesture | null }>;
  pressBar(bar: WeekBar, press: Press): void;
  pressGrip(event: CalendarEvent, press: Press): void;
  pressGrid(press: Press): void;
  stop(): void;
}

/** Moves and stretches bars, and picks days. Only one of these happens at a time. */
export function createBoardGestures(board: () => EditedBoard): BoardGestures {
  const store = createStore<{ gesture: Gesture | null }>(() => ({ gesture: null }));
  const show = (gesture: Gesture | null) => store.setState({ gesture });
  const clear = () => show(null);
  let stopFollowing = () => {};

  function follow(begin: () => () => void) {
    stop();
    stopFollowing = begin();
  }
  function stop() {
    stopFollowing();
    if (store.getState().gesture) clear();
  }

  /** Returns the current event, or null if it was deleted or may no longer be changed. */
  const editedEvent = (id: string) => {
    const { editing, events } = board();
    const event = editing && events.find((drawn) => drawn.id === id);
    return event?.extendedProps.editable ? event : null;
  };

  function submitChange(before: CalendarEvent, after: CalendarEvent) {
    const change = toEventChange(before, after);
    if (change) board().editing?.onEventChanged(change);
  }

  return {
    store,
    stop,

    pressBar(bar, press) {
      const { id } = bar.event;
      const grabbedDay = grabbedDayOf(bar, press);
      const days = eventDaysOf(bar.event, board().zone);
      if (press.button !== 0 || !editedEvent(id) || !days || grabbedDay === null) return;
      const daysBeforeGrab = grabbedDay - days.first;
      const face = press.currentTarget.getBoundingClientRect();
      const grab = { x: press.clientX - face.left, y: press.clientY - face.top };

      const droppedOn = (event: CalendarEvent, day: string) => {
        const { zone } = board();
        const firstDay = eventDaysOf(event, zone)?.first;
        return firstDay === undefined
          ? event
          : movedEventOf(event, dayNumberOf(day) - daysBeforeGrab - firstDay, zone);
      };
      const onDrag = ({ target, clientX, clientY }: DragPoint) => {
        const { gesture } = store.getState();
        const last = gesture?.kind === 'move' ? gesture : null;
        const day = dayKeyAt(target);
        const { zone, dayKeys } = board();
        const daysThere = () => (day ? eventDayKeysOf(droppedOn(bar.event, day), zone, dayKeys) : []);
        show({
          kind: 'move',
          event: bar.event,
          day,
          // The list object is reused while the day is the same, so that the board is not rendered again.
          days: last?.day === day ? last.days : daysThere(),
          left: clientX - grab.x,
          top: clientY - grab.y,
          width: face.width,
        });
      };
      const onDrop = ({ target }: DragPoint) => {
        clear();
        const [event, day] = [editedEvent(id), dayKeyAt(target)];
        if (!event || !day) return;
        const dropped = droppedOn(event, day);
        if (dropped.start !== event.start) submitChange(event, dropped);
      };
      follow(() => trackDrag(press.nativeEvent, { onDrag, onDrop, onCancel: clear }));
    },

    pressGrip({ id }, press) {
      const event = editedEvent(id);
      const lastDay = event && eventDaysOf(event, board().zone)?.last;
      if (press.button !== 0 || !event?.extendedProps.isRange || typeof lastDay !== 'number') return;
      let reached = dayKeyOf(lastDay);

      const onDrag = ({ target }: DragPoint) => {
        const day = dayKeyAt(target) ?? reached;
        if (day === reached && store.getState().gesture) return;
        reached = day;
        const { zone, dayKeys } = board();
        const shown = stretchedEventOf(event, reached, zone) ?? event;
        show({ kind: 'stretch', event: shown, days: eventDayKeysOf(shown, zone, dayKeys) });
      };
      const onDrop = ({ target }: DragPoint) => {
        clear();
        const before = editedEvent(id);
        const after = before && stretchedEventOf(before, dayKeyAt(target) ?? reached, board().zone);
        if (after) submitChange(before, after);
      };
      follow(() => trackDrag(press.nativeEvent, { onDrag, onDrop, onCancel: clear }));
    },

    pressGrid(press) {
      const anchor = dayKeyAt(press.target);
      // A press on a bar does not pick days.
      const isOnBar = (press.target as Element).closest('li') !== null;
      if (press.button !== 0 || !board().editing?.rangePicking || !anchor || isOnBar) return;
      let focus = anchor;
      const showPick = (held: boolean) => show({ kind: 'pick', days: dayKeysBetween(anchor, focus), held });

      follow(() =>
        trackPointer(press.nativeEvent, {
          onHeld: () => showPick(true),
          onMove({ target }) {
            const day = dayKeyAt(target) ?? focus;
            if (day === focus) return;
            focus = day;
            showPick(true);
          },
          onEnd() {
            showPick(false);
            stopFollowing = onNextPress(clear);
            const { editing, zone } = board();
            if (editing?.rangePicking) editing.onRangeSelected(pickedRangeOf(anchor, focus, zone));
          },
          onCancel: clear,
        }),
      );
    },
  };
}

/** Returns the day whose cell contains the element. */
export function dayKeyAt(target: EventTarget | null): string | null {
  const cell = target instanceof Element ? target.closest<HTMLElement>('[data-date]') : null;
  return cell?.dataset.date ?? null;
}

/**
 * Returns the day that was pressed, counted as in `dayNumberOf`. A bar is a child of the cell of its first day, but
 * covers the next ones too.
 */
function grabbedDayOf({ span }: WeekBar, { currentTarget, clientX }: Press): number | null {
  const cell = currentTarget.closest<HTMLElement>('[data-date]');
  if (!cell?.dataset.date) return null;
  const { left, width } = cell.getBoundingClientRect();
  const column = width > 0 ? Math.floor((clientX - left) / width) : 0;
  return dayNumberOf(cell.dataset.date) + Math.min(Math.max(column, 0), span - 1);
}

function pickedRangeOf(anchor: string, focus: string, zone: string): PickedRange {
  const [first = anchor, last = focus] = [anchor, focus].toSorted();
  const startOf = (key: string) => startOfDayIn(parseDate(key), zone);
  return { start: startOf(first), end: startOf(last), allDay: true };
}

function onNextPress(run: () => void): () => void {
  const listener = new AbortController();
  window.addEventListener('pointerdown', run, { capture: true, once: true, signal: listener.signal });
  return () => listener.abort();
}
