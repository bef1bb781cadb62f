import type { QueryClient, QueryKey } from '@tanstack/react-query';
import { withoutRow, withSavedRow } from '@velmora/core/ai-agent/settings/lists/list-rows';
import { withHeldTemplateRating } from '@velmora/core/template/template-rating';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { RatingAnswer, TemplateSource } from '@velmora/core/template/template-records';
import { changeCached } from '../../http/change-cached';

/** The functions that change a cached settings list, whose response has its rows in `data`. */
export function listCacheWriters<Row extends { id: string }>(
  queryKey: QueryKey,
  order: (one: Row, other: Row) => number,
  read: (http: HttpClient) => Promise<{ data: Row[] }>,
) {
  type List = { data: Row[] };

  const change = (client: QueryClient, changed: (rows: Row[]) => Row[]) =>
    changeCached<List>(client, queryKey, (list) => ({ ...list, data: changed(list.data) }));

  return {
    put: (client: QueryClient, row: Row) => change(client, (rows) => withSavedRow(rows, row, order)),
    drop: (client: QueryClient, id: string) => change(client, (rows) => withoutRow(rows, id)),
    /** A list on screen is read again at once, otherwise when it is next shown. */
    markStale: (client: QueryClient) => void client.invalidateQueries({ queryKey, exact: true }),
    /** If the read fails, returns the previous rows, so that a failure closes no open row. */
    reload: async (client: QueryClient): Promise<Row[]> => {
      await client.refetchQueries({ queryKey, exact: true, type: 'active' });
      return client.getQueryData<List>(queryKey)?.data ?? [];
    },
    /**
     * Reads the list without showing that it is being read, for example after a write whose response was lost. If this
     * read fails too, the list does not change.
     */
    lookAgain: async (client: QueryClient, http: HttpClient): Promise<void> => {
      const cachedAt = () => client.getQueryState(queryKey)?.dataUpdatedAt;
      const before = cachedAt();
      // The list could not be read yet, and says so. There is nothing that must stay on screen.
      if (!before) return client.invalidateQueries({ queryKey, exact: true });
      const list = await read(http).catch(() => null);
      // If the cache has changed during the read, it is newer.
      if (list && cachedAt() === before) client.setQueryData(queryKey, list);
    },
  };
}

/** For a list whose rows may be made from a template, which the person can rate in the row. */
export function templateListCacheWriters<Row extends { id: string; template_source: TemplateSource | null }>(
  queryKey: QueryKey,
  order: (one: Row, other: Row) => number,
  read: (http: HttpClient) => Promise<{ data: Row[] }>,
) {
  const writers = listCacheWriters(queryKey, order, read);
  const cachedRow = (client: QueryClient, id: string) =>
    client.getQueryData<{ data: Row[] }>(queryKey)?.data.find((row) => row.id === id);

  return {
    ...writers,
    put: (client: QueryClient, row: Row) =>
      writers.put(client, withHeldTemplateRating(cachedRow(client, row.id), row)),
    putRating: (client: QueryClient, id: string, rating: RatingAnswer) => {
      const row = cachedRow(client, id);
      if (row?.template_source)
        writers.put(client, { ...row, template_source: { ...row.template_source, ...rating } });
    },
  };
}
