import type { QueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { ListQuery } from '@velmora/core/list-table/list-query';
import { type ListAddress, readList } from '@velmora/core/list-table/list-requests';

/** Each query of a list is cached separately, below the address of the list. */
export const listTableKey = (address: string) => ['list-table', address] as const;

/** Reads the list at this address again with the current query. */
export const reloadListTable = (cache: QueryClient, address: string): Promise<void> =>
  cache.invalidateQueries({ queryKey: listTableKey(address) });

/**
 * Reads a list again while its rows stay on the screen. They also stay if this fails, or if the list was read or changed
 * meanwhile.
 */
export async function refreshListTable(
  cache: QueryClient,
  http: HttpClient,
  address: ListAddress,
  query: ListQuery,
): Promise<void> {
  const queryKey = [...listTableKey(address), query];
  const before = cache.getQueryState(queryKey);
  const newest = await readList(http, address, query).catch(() => null);
  if (newest && cache.getQueryState(queryKey) === before) cache.setQueryData(queryKey, newest);
}
