import type { QueryClient, QueryKey } from '@tanstack/react-query';
import { withoutRow, withSavedRow } from '@velmora/core/ai-agent/settings/lists/list-rows';

/** The writers of a cached settings list, whose response holds its rows under `data`. */
export function listCacheWriters<Row extends { id: string }>(
  queryKey: QueryKey,
  order: (one: Row, other: Row) => number,
) {
  type List = { data: Row[] };

  function change(client: QueryClient, changed: (rows: Row[]) => Row[]): void {
    client.setQueryData<List>(queryKey, (list) => list && { ...list, data: changed(list.data) });
  }

  return {
    put: (client: QueryClient, row: Row) => change(client, (rows) => withSavedRow(rows, row, order)),
    drop: (client: QueryClient, id: string) => change(client, (rows) => withoutRow(rows, id)),
    /** A list on screen is read again at once, any other when it is next shown. */
    markStale: (client: QueryClient) => void client.invalidateQueries({ queryKey, exact: true }),
    /** After a failed read it returns the rows held before, so that a failure closes no open row. */
    reload: async (client: QueryClient): Promise<Row[]> => {
      await client.refetchQueries({ queryKey, exact: true, type: 'active' });
      return client.getQueryData<List>(queryKey)?.data ?? [];
    },
  };
}
