/** A range of days. Each is written as "2026-11-29", or is empty. */
export interface DayStretch {
  from: string;
  to: string;
}

export type FilterValue = string | DayStretch;

export interface ListQuery {
  /** Has no empty values. */
  filters: Readonly<Record<string, FilterValue>>;
  search: string;
  /** The key of a column, with "-" before it for descending order. Null for the default order of the list. */
  sort: string | null;
  page: number;
}

/** Stores the current query. The list is read again after each `write`. */
export interface ListQueryKeeper {
  query: ListQuery;
  write(next: ListQuery): void;
}

export interface ListOrder {
  key: string;
  descending: boolean;
}

export const EMPTY_LIST_QUERY: ListQuery = { filters: {}, search: '', sort: null, page: 1 };

// Every change of the filter, the search or the order returns to the first page.

export function withFilter(query: ListQuery, key: string, value: FilterValue): ListQuery {
  const others = Object.entries(query.filters).filter(([each]) => each !== key);
  const isEmpty = typeof value === 'string' ? value === '' : value.from === '' && value.to === '';
  return { ...query, filters: Object.fromEntries(isEmpty ? others : [...others, [key, value]]), page: 1 };
}

export function withSearch(query: ListQuery, search: string): ListQuery {
  return search.trim() === query.search.trim() ? query : { ...query, search, page: 1 };
}

/**
 * A click on a column's title reverses the order if the list is sorted by that column. Otherwise it sorts by that
 * column in ascending order. `used` is the order in which the site has sent the list.
 */
export function withNextOrder(
  query: ListQuery,
  key: string,
  used: string | null,
  defaultOrder: string | null,
): ListQuery {
  const next = used === key ? `-${key}` : key;
  return { ...query, sort: next === defaultOrder ? null : next, page: 1 };
}

/** Clearing the filters keeps the order, unless the site refused the query, because the order may be the reason. */
export function clearedQuery(query: ListQuery, isRefused: boolean): ListQuery {
  return { ...EMPTY_LIST_QUERY, sort: isRefused ? null : query.sort };
}

export function canClearQuery(query: ListQuery, isRefused: boolean): boolean {
  return (
    holdsFilter(query) || query.search !== '' || (isRefused && (query.sort !== null || query.page !== 1))
  );
}

function holdsFilter(query: ListQuery): boolean {
  return Object.keys(query.filters).length > 0;
}

export function listOrderOf(sort: string | null): ListOrder | null {
  return sort ? { key: sort.replace(/^-/, ''), descending: sort.startsWith('-') } : null;
}
