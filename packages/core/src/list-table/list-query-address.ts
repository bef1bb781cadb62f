import { EMPTY_LIST_QUERY, type ListQuery, withFilter } from './list-query';
import type { ListAddress } from './list-requests';

// The filters of a list in the address of the page. Every key begins with the last part of the list's own address, so
// that two lists on one page have separate keys:
//
//   ?variables.search=key&variables.sort=-name&variables.page=2&variables.filter.project=7&variables.from.created=2026-11-01

/** `search` is the query string of the page's address. */
export function parseListQuery(address: ListAddress, search: string): ListQuery {
  const prefix = prefixOf(address);
  const params = new URLSearchParams(search);
  const read = (name: string) => params.get(prefix + name) ?? '';

  let query = EMPTY_LIST_QUERY;
  for (const name of params.keys()) {
    const [, kind, key] =
      (name.startsWith(prefix) && /^(filter|from|to)\.(.+)$/.exec(name.slice(prefix.length))) || [];
    if (key === undefined) continue;
    const value =
      kind === 'filter' ? read(`filter.${key}`) : { from: read(`from.${key}`), to: read(`to.${key}`) };
    query = withFilter(query, key, value);
  }

  const page = Number(read('page'));
  return {
    ...query,
    search: read('search'),
    sort: read('sort') || null,
    page: Number.isSafeInteger(page) && page > 1 ? page : 1,
  };
}

/** Returns `search` with new values for this list. Other keys are not changed. */
export function searchWithListQuery(address: ListAddress, search: string, query: ListQuery): string {
  const prefix = prefixOf(address);
  const params = new URLSearchParams(
    [...new URLSearchParams(search)].filter(([name]) => !name.startsWith(prefix)),
  );
  const write = (name: string, value: string | null) => {
    if (value) params.set(prefix + name, value);
  };

  for (const [key, value] of Object.entries(query.filters)) {
    if (typeof value === 'string') {
      write(`filter.${key}`, value);
    } else {
      write(`from.${key}`, value.from);
      write(`to.${key}`, value.to);
    }
  }
  write('search', query.search);
  write('sort', query.sort);
  write('page', query.page > 1 ? String(query.page) : null);

  return params.size > 0 ? `?${params}` : '';
}

const prefixOf = (address: ListAddress) => `${address.split('/').at(-1)}.`;
