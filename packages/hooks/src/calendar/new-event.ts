import { nextHourRange, selectionToFormRange, type FormRange } from '@velmora/core/calendar/form-range';
import { pickedNewRowView } from '@velmora/core/table-view/new-row-views';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** The selected time. For whole days, `end` is any moment of the last day. */
export interface PickedRange {
  start: Date;
  end: Date;
  allDay: boolean;
}

export interface NewEventState {
  /** Whether the dialog 「選擇行事曆」 is open. */
  asking: boolean;
  /** Creates an event at the next full hour. */
  startBlank(): void;
  startOnRange(range: PickedRange): void;
  choose(viewId: string): void;
  dismiss(): void;
}

export type NewEvent = StoreApi<NewEventState>;

export interface NewEventParts {
  zone: string;
  now(): Date;
  /** The views in which a new event can be created now. */
  viewsForNewRows(): readonly CalendarView[];
  pickedIds(): readonly string[];
  /** False in 封存 and 垃圾桶, and while a row is open. */
  mayOpen(): boolean;
  open(view: CalendarView, range: FormRange): void;
}

/** Decides in which view a new event is created, and opens its dialog. */
export function createNewEvent(parts: NewEventParts): NewEvent {
  const { zone, now, viewsForNewRows, pickedIds, mayOpen, open } = parts;
  let asked: FormRange | null = null;

  return createStore<NewEventState>((set) => {
    const start = (range: FormRange) => {
      const views = viewsForNewRows();
      if (views.length === 0 || !mayOpen()) return;
      const picked = pickedNewRowView(views, pickedIds());
      if (picked) return open(picked, range);
      asked = range;
      set({ asking: true });
    };
    const dismiss = () => {
      asked = null;
      set({ asking: false });
    };
    return {
      asking: false,
      startBlank: () => start(nextHourRange(now(), zone)),
      startOnRange: (range) => start(selectionToFormRange(range.start, range.end, range.allDay, zone)),
      choose(viewId) {
        const range = asked;
        dismiss();
        const view = viewsForNewRows().find(({ id }) => id === viewId);
        if (range && view && mayOpen()) open(view, range);
      },
      dismiss,
    };
  });
}

export const useNewEventAsking = (newEvent: NewEvent): boolean => useStore(newEvent, ({ asking }) => asking);
