import type { QueryClient } from '@tanstack/react-query';

/** Each query of a list is cached by itself, under the list's address. */
export const listTableKey = (address: string) => ['list-table', address] as const;

/** Reads the list at that address again, with the query on screen. */
export const reloadListTable = (cache: QueryClient, address: string): Promise<void> =>
  cache.invalidateQueries({ queryKey: listTableKey(address) });
