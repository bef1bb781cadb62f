import type { EventChange } from '@velmora/core/calendar/event-change';
import { saveFieldValues } from '@velmora/core/custom-data/row/row-requests';
import { firstFieldError, NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { isRecord } from '@velmora/core/value/is-record';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { UnsavedRows } from '../custom-data/unsaved-rows/unsaved-rows';

export interface EventMovesParts {
  http: HttpClient;
  unsaved: UnsavedRows;
  socketId(): string | null;
  /** Tells of a refusal after the person has left the calendar. */
  warn(line: string): void;
}

/** Saves events that were moved or whose length was changed by dragging. */
export interface EventMoves {
  /** The error message, or an empty text, and the row to which it belongs. */
  store: StoreApi<{ failure: string; failedRowId: string | null }>;
  move(change: EventChange): Promise<void>;
  dismiss(): void;
  leave(): void;
}

const NOTHING_FAILED = { failure: '', failedRowId: null };

export function createEventMoves({ http, unsaved, socketId, warn }: EventMovesParts): EventMoves {
  const store = createStore<{ failure: string; failedRowId: string | null }>(() => NOTHING_FAILED);
  let hasLeft = false;
  const dismiss = () => store.setState(NOTHING_FAILED);

  return {
    store,
    dismiss,
    leave: () => void (hasLeft = true),
    async move({ rowId, viewId, fieldId, isRange, start, end, former }) {
      const values = { [fieldId]: isRange ? { start, end } : start };
      const view = { kind: 'calendar', id: viewId } as const;
      const siteHas = unsaved.store.getState().patches.get(rowId)?.former?.[fieldId];
      const isStartUnsaved = isRecord(siteHas) && siteHas.start !== former.start;
      // If only the end was dragged, the start stays as others may have set it during the drag. A start that this person has
      // just set is sent too, because the site may refuse its own save.
      const changedFrom = start === former.start && !isStartUnsaved ? { [fieldId]: former } : {};
      const tell = (line: string) =>
        hasLeft ? warn(line) : store.setState({ failure: line, failedRowId: rowId });
      try {
        await unsaved.save(rowId, { field_values: values, former: { [fieldId]: former } }, () =>
          saveFieldValues(http, rowId, values, socketId(), view, changedFrom, { isPatient: true }),
        );
        // The error of another row stays visible, because two events may be saved at the same time.
        if (store.getState().failedRowId === rowId) dismiss();
      } catch (error) {
        tell(moveFailureLine(error));
      }
    },
  };
}

function moveFailureLine(error: unknown): string {
  if (mayHaveBeenDone(error)) return NO_RESPONSE_WORDS;
  const failure = failureOf(error);
  if (failure?.status === 403) return '你沒有權限修改這個行程。';
  return firstFieldError(failure?.body?.errors) || '行程時間更新失敗，請再試一次。';
}

export const useEventMoveFailure = ({ store }: EventMoves): string =>
  useStore(store, ({ failure }) => failure);
