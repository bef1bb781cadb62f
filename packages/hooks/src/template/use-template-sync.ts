/*
 * Keeps the state of a question and of the request that follows it. `ask` opens the question, and
 * `confirm` sends the request, closes the question and then passes the row to `onSynced`. The
 * store is created once, so `confirm` takes the callbacks from `latest` when it needs them.
 */
import { serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { TEMPLATE_SYNC_FAILED } from '@velmora/core/template/template-sync';
import { useState } from 'react';
import { createStore, useStore } from 'zustand';
import { useHttpClient } from '../http/http-client-context';
import { useLatest } from '../shared/use-latest';

export interface TemplateSyncView {
  asking: boolean;
  sending: boolean;
  /** Empty if there is no error. */
  error: string;
  ask(): void;
  cancel(): void;
  confirm(): Promise<void>;
}

/** Updates a row to the latest version of its template, after a question. `send` returns the saved row. */
export function useTemplateSync<Row>(
  send: (http: HttpClient) => Promise<Row>,
  onSynced: (row: Row) => void,
): TemplateSyncView {
  const latest = useLatest({ http: useHttpClient(), send, onSynced });
  const [store] = useState(() =>
    createStore<TemplateSyncView>((set, get) => ({
      asking: false,
      sending: false,
      error: '',
      ask: () => set({ asking: true, error: '' }),
      cancel() {
        if (!get().sending) set({ asking: false, error: '' });
      },
      async confirm() {
        // `sending` is set before the first `await`, so a second press in the same moment stops
        // here.
        if (get().sending) return;
        set({ sending: true, error: '' });
        let row: Row;
        try {
          row = await latest.read().send(latest.read().http);
        } catch (failure) {
          // `asking` stays true, so the question remains open with the error and can be confirmed
          // again.
          return set({ sending: false, error: serverMessage(failure, TEMPLATE_SYNC_FAILED) });
        }
        set({ sending: false, asking: false });
        latest.read().onSynced(row);
      },
    })),
  );
  return useStore(store);
}
