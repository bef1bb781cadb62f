import type { Endpoint } from '../http/endpoint';
import { lookInList } from '../http/find-new';
import type { HttpClient } from '../http/http-client';
import type { ListRow } from './list-answer';
import { EMPTY_LIST_QUERY } from './list-query';
import { type ListAddress, readList } from './list-requests';

/** The rows of a list table that a search for the words finds. */
export async function readListRows(
  http: HttpClient,
  address: ListAddress,
  search: string,
): Promise<ListRow[]> {
  const list = await readList(http, address, { ...EMPTY_LIST_QUERY, search });
  return list.outcome === 'page' ? list.data : [];
}

/** The `look` of a request that creates a row of a list table with this name. */
export const lookInListTable = (http: HttpClient, create: Endpoint, address: ListAddress, name: string) =>
  lookInList(create, {
    read: () => readListRows(http, address, name),
    isSent: (row) => Object.values(row).includes(name.trim()),
    answerOf: () => true,
  });
