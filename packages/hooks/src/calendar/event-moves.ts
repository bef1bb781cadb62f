import { createListeners, type Listeners } from '@velmora/core/async/listeners';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import type { EventChange } from '@velmora/core/calendar/event-change';
import { firstFieldError, NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface EventMovesState {
  /** The error message, or an empty text. */
  failure: string;
  /** The row to which `failure` belongs. */
  failedRowId: string | null;
  /** The number of moves that are being saved. */
  moving: number;
}

/**
 * Saves events that were moved or whose length was changed by dragging. All visits on the page share it, because a save
 * may take longer than the visit in which it began, and the next visit then shows the new time too.
 */
export interface EventMoves {
  store: StoreApi<EventMovesState>;
  /** Several changes of one row must be sent one after another by `save`. */
  move(change: EventChange, save: () => Promise<unknown>): Promise<void>;
  /** Calls the listener when no move is being saved any more, so that the events can be read again. */
  onSettled: Listeners['on'];
  /** Resolves when no move is being saved. */
  whenSettled(): Promise<void>;
  dismiss(): void;
  /** Returns the events of a response, with the new times that are not saved yet. */
  withMoves(events: CalendarEvent[]): CalendarEvent[];
}

const NOTHING_FAILED = { failure: '', failedRowId: null };

export function createEventMoves(): EventMoves {
  const store = createStore<EventMovesState>(() => ({ ...NOTHING_FAILED, moving: 0 }));
  /** The newest unsaved move of each event. */
  const onTheirWay = new Map<string, EventChange>();
  const settled = createListeners();

  return {
    store,
    onSettled: settled.on,
    async move(change, save) {
      const key = keyOf(change);
      onTheirWay.set(key, change);
      store.setState(({ moving }) => ({ moving: moving + 1 }));
      try {
        await save();
        // The error of another row stays visible, because two events may be saved at the same time.
        if (store.getState().failedRowId === change.rowId) store.setState(NOTHING_FAILED);
      } catch (error) {
        // If the event was moved again meanwhile, it stays at its newest place.
        if (onTheirWay.get(key) === change) change.revert();
        store.setState({ failure: moveFailureLine(error), failedRowId: change.rowId });
      }
      if (onTheirWay.get(key) === change) onTheirWay.delete(key);
      store.setState(({ moving }) => ({ moving: moving - 1 }));
      // While other moves are being saved, a read would move their events back.
      if (store.getState().moving === 0) settled.tell();
    },
    whenSettled: () =>
      new Promise((resolve) => {
        if (store.getState().moving === 0) return resolve();
        const stop = store.subscribe(({ moving }) => {
          if (moving > 0) return;
          stop();
          resolve();
        });
      }),
    dismiss: () => store.setState(NOTHING_FAILED),
    withMoves: (events) =>
      events.map((event) => {
        const change = onTheirWay.get(keyOf(event.extendedProps));
        return change ? { ...event, start: change.start, end: change.end } : event;
      }),
  };
}

/** The view is not part of the key, because all views that use the same field of a row show the same time. */
const keyOf = ({ rowId, fieldId }: Pick<EventChange, 'rowId' | 'fieldId'>) => `${rowId} ${fieldId}`;

export function moveFailureLine(error: unknown): string {
  if (mayHaveBeenDone(error)) return NO_RESPONSE_WORDS;
  const failure = failureOf(error);
  if (failure?.status === 403) return '你沒有權限修改這個行程。';
  return firstFieldError(failure?.body?.errors) || '行程時間更新失敗，請再試一次。';
}

export const useEventMoveFailure = ({ store }: EventMoves): string =>
  useStore(store, ({ failure }) => failure);
