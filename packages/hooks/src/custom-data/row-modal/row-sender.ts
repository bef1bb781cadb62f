import type { CustomDataRow, FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { readRow, saveFieldValues, updateRow } from '@velmora/core/custom-data/row/row-requests';
import { type HttpClient, SignInEnded } from '@velmora/core/http/http-client';
import { failureOf } from '@velmora/core/http/request-failures';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { DialogChanges } from '../unsaved-rows/unsaved-rows';

export interface RowSenderParts {
  http: HttpClient;
  socketId(): string | null;
  /** The view in which the row is open. */
  through(): ViewRef | null;
  /** The queue of the dialog. */
  send: DialogChanges['send'];
}

/** Sends the title and the values of an open row. */
export interface RowSender {
  saveTitle(rowId: string, title: string): Promise<CustomDataRow>;
  /** `changedFrom` holds the old values of the changed lists, as the person saw them. */
  saveFields(rowId: string, values: FieldValues, changedFrom: FieldValues): Promise<CustomDataRow>;
  readRow(rowId: string): Promise<CustomDataRow>;
  /** What a response has said: the row was deleted or is no longer shared with the person, or their sign-in has ended. */
  gone: StoreApi<{ isGone: boolean; signInEnded: boolean }>;
}

export function createRowSender(parts: RowSenderParts): RowSender {
  const { http, socketId, through, send } = parts;
  const gone = createStore(() => ({ isGone: false, signInEnded: false }));

  const watch = async (answer: Promise<CustomDataRow>) => {
    try {
      const row = await answer;
      gone.setState({ isGone: false });
      return row;
    } catch (error) {
      if (failureOf(error)?.status === 404) gone.setState({ isGone: true });
      if (error instanceof SignInEnded) gone.setState({ signInEnded: true });
      throw error;
    }
  };
  return {
    gone,
    readRow: (id) => watch(readRow(http, id, through())),
    saveTitle: (id, title) =>
      send((options) => watch(updateRow(http, id, { title }, socketId(), through(), options))),
    saveFields: (id, values, changedFrom) =>
      send((options) =>
        watch(saveFieldValues(http, id, values, socketId(), through(), changedFrom, options)),
      ),
  };
}
