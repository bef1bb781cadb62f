import type { Endpoint } from '../http/endpoint';
import { lookInList } from '../http/find-new';
import type { HttpClient } from '../http/http-client';
import type { ListRow, RowCall } from './list-answer';
import { EMPTY_LIST_QUERY } from './list-query';
import { type ListAddress, readList } from './list-requests';
import { isSameText } from '../text/same-text';

/** The rows of a list table that a search for the words finds. */
export async function readListRows(
  http: HttpClient,
  address: ListAddress,
  search: string,
): Promise<ListRow[]> {
  const list = await readList(http, address, { ...EMPTY_LIST_QUERY, search });
  return list.outcome === 'page' ? list.data : [];
}

/**
 * The values with which an action of a row opens its form, as the site has them now. Null if the row is gone. For a save whose
 * request has more than this person has changed.
 */
export async function readRowValues(
  http: HttpClient,
  address: ListAddress,
  { key, url }: Pick<RowCall, 'key' | 'url'>,
): Promise<RowCall['values'] | null> {
  for (let page = 1, last = 1; page <= last; page += 1) {
    const list = await readList(http, address, { ...EMPTY_LIST_QUERY, page });
    if (list.outcome !== 'page') break;
    const calls = list.data.flatMap(({ _calls }) => _calls);
    const found = calls.find((each) => each.key === key && each.url === url);
    if (found) return found.values;
    last = list.meta.last_page;
  }
  return null;
}

/** The `look` of a request that creates a row of a list table with this name. */
export const lookInListTable = (http: HttpClient, create: Endpoint, address: ListAddress, name: string) =>
  lookInList(create, {
    read: () => readListRows(http, address, name),
    isSent: (row) => Object.values(row).some((cell) => isSameText(cell, name)),
    answerOf: () => true,
  });
