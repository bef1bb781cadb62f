/** Each day is written "2026-11-29", or is empty. */
export interface DayStretch {
  from: string;
  to: string;
}

export type FilterValue = string | DayStretch;

export interface ListQuery {
  /** Holds no empty value. */
  filters: Readonly<Record<string, FilterValue>>;
  search: string;
  /** A column's key, with "-" in front for big to small. Null asks for the list's own order. */
  sort: string | null;
  page: number;
}

/** Whoever holds the query on screen. The list reads again after each `write`. */
export interface ListQueryKeeper {
  query: ListQuery;
  write(next: ListQuery): void;
}

export interface ListOrder {
  key: string;
  descending: boolean;
}

export const EMPTY_LIST_QUERY: ListQuery = { filters: {}, search: '', sort: null, page: 1 };

// A move that changes which rows are listed, or their order, leads back to the first page.

export function withFilter(query: ListQuery, key: string, value: FilterValue): ListQuery {
  const others = Object.entries(query.filters).filter(([each]) => each !== key);
  const isEmpty = typeof value === 'string' ? value === '' : value.from === '' && value.to === '';
  return { ...query, filters: Object.fromEntries(isEmpty ? others : [...others, [key, value]]), page: 1 };
}

export function withSearch(query: ListQuery, search: string): ListQuery {
  return search.trim() === query.search.trim() ? query : { ...query, search, page: 1 };
}

/** A press on a column's title turns the order in use around, and orders by any other column from small to big. */
export function withNextOrder(
  query: ListQuery,
  key: string,
  used: string | null,
  defaultOrder: string | null,
): ListQuery {
  const next = used === key ? `-${key}` : key;
  return { ...query, sort: next === defaultOrder ? null : next, page: 1 };
}

/** The order stays, unless the site refused the query: the order may be what it refused. */
export function clearedQuery(query: ListQuery, isRefused: boolean): ListQuery {
  return { ...EMPTY_LIST_QUERY, sort: isRefused ? null : query.sort };
}

export function canClearQuery(query: ListQuery, isRefused: boolean): boolean {
  return (
    holdsFilter(query) || query.search !== '' || (isRefused && (query.sort !== null || query.page !== 1))
  );
}

export function holdsFilter(query: ListQuery): boolean {
  return Object.keys(query.filters).length > 0;
}

export function listOrderOf(sort: string | null): ListOrder | null {
  return sort ? { key: sort.replace(/^-/, ''), descending: sort.startsWith('-') } : null;
}
