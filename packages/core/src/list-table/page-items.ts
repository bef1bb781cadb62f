import type { ListPage } from './list-answer';

/** The number of pages on each side of the current one, if there are gaps on both sides. */
export const SIBLING_COUNT = 1;

const MOST_ITEMS = 7;

export interface PageItems {
  /** The current page. If the requested one is after the last page, this is the last page. */
  page: number;
  pageCount: number;
  /** Null means a gap. */
  items: (number | null)[];
}

export function pageItems(meta: ListPage['meta']): PageItems {
  const pageCount = Math.max(1, Math.ceil(meta.total / (meta.per_page || 1)));
  const page = Math.max(1, Math.min(meta.current_page, meta.last_page));
  return { page, pageCount, items: pagesWithGaps(page, pageCount) };
}

/** A gap always replaces at least two pages. */
export function pagesWithGaps(page: number, pageCount: number): (number | null)[] {
  if (pageCount <= MOST_ITEMS) return range(1, pageCount);

  const [left, right] = [page - SIBLING_COUNT, page + SIBLING_COUNT];
  const run = MOST_ITEMS - 2;
  if (left <= 3) return [...range(1, run), null, pageCount];
  if (right >= pageCount - 2) return [1, null, ...range(pageCount - run + 1, pageCount)];
  return [1, null, ...range(left, right), null, pageCount];
}

const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, at) => first + at);
