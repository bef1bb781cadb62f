import type { RowSenderRequests } from '@velmora/core/custom-data/row/row-sender';
import { failureOf } from '@velmora/core/http/request-failures';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface GoneRow {
  store: StoreApi<{ isGone: boolean }>;
  /** Sends the given requests, and notices from their results whether the row still exists. */
  requests: RowSenderRequests;
}

/** Notices that the open row was deleted or is no longer shared with the person, and that it is back. */
export function createGoneRow(requests: RowSenderRequests): GoneRow {
  const store = createStore(() => ({ isGone: false }));

  const watched =
    <Rest extends unknown[], Answer>(send: (rowId: string, ...rest: Rest) => Promise<Answer>) =>
    async (rowId: string, ...rest: Rest): Promise<Answer> => {
      try {
        const answer = await send(rowId, ...rest);
        store.setState({ isGone: false });
        return answer;
      } catch (error) {
        if (failureOf(error)?.status === 404) store.setState({ isGone: true });
        throw error;
      }
    };

  return {
    store,
    requests: {
      updateRow: watched(requests.updateRow),
      saveFieldValues: watched(requests.saveFieldValues),
      readRow: watched(requests.readRow),
    },
  };
}
