import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import type { EventChange } from '@velmora/core/calendar/event-change';
import { firstFieldError, NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface ChipMovesState {
  /** Empty while there is nothing to say. */
  failure: string;
  /** The row that `failure` is about. */
  failedRowId: string | null;
  /** How many saves are on their way. */
  moving: number;
}

/** Saves events that were moved or stretched on the board. */
export interface ChipMoves {
  store: StoreApi<ChipMovesState>;
  move(change: EventChange): Promise<void>;
  /** Resolves once nothing is on its way. */
  landed(): Promise<void>;
  dismiss(): void;
  /** Events that the site answered, with the new times that are still on their way to it. */
  withMoves(events: CalendarEvent[]): CalendarEvent[];
}

export interface ChipMovesParts {
  /** Saves of one row follow one another. */
  save(change: EventChange): Promise<unknown>;
  /** Reads the events again, once nothing is on its way. */
  readAgain(): void;
}

const NOTHING_FAILED = { failure: '', failedRowId: null };

export function createChipMoves({ save, readAgain }: ChipMovesParts): ChipMoves {
  const store = createStore<ChipMovesState>(() => ({ ...NOTHING_FAILED, moving: 0 }));
  /** The newest move of each event that is on its way. */
  const onTheirWay = new Map<string, EventChange>();

  return {
    store,
    async move(change) {
      const key = keyOf(change);
      onTheirWay.set(key, change);
      store.setState(({ moving }) => ({ moving: moving + 1 }));
      try {
        await save(change);
        // An error line about another row stays: two events may be on their way at once.
        if (store.getState().failedRowId === change.rowId) store.setState(NOTHING_FAILED);
      } catch (error) {
        // An event that was moved on since stands where the newer move put it.
        if (onTheirWay.get(key) === change) change.revert();
        store.setState({ failure: moveFailureLine(error), failedRowId: change.rowId });
      }
      if (onTheirWay.get(key) === change) onTheirWay.delete(key);
      store.setState(({ moving }) => ({ moving: moving - 1 }));
      // Read any earlier, the events that are still on their way would jump back.
      if (store.getState().moving === 0) readAgain();
    },
    landed: () =>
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

/** Two views that draw a row by the same field show the same time. */
const keyOf = ({ rowId, fieldId }: Pick<EventChange, 'rowId' | 'fieldId'>) => `${rowId} ${fieldId}`;

export function moveFailureLine(error: unknown): string {
  if (mayHaveBeenDone(error)) return NO_RESPONSE_WORDS;
  const failure = failureOf(error);
  if (failure?.status === 403) return '你沒有權限修改這個行程。';
  return firstFieldError(failure?.body?.errors) || '行程時間更新失敗，請再試一次。';
}

export const useChipMoveFailure = ({ store }: ChipMoves): string => useStore(store, ({ failure }) => failure);
