import type { QueryClient } from '@tanstack/react-query';

/** Each query of a list is cached separately, below the address of the list. */
export const listTableKey = (address: string) => ['list-table', address] as const;

/** Reads the list at this address again with the current query. */
export const reloadListTable = (cache: QueryClient, address: string): Promise<void> =>
  cache.invalidateQueries({ queryKey: listTableKey(address) });
