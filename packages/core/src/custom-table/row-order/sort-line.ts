import * as v from 'valibot';

export const sortDirectionShape = v.picklist(['asc', 'desc']);
export type SortDirection = v.InferOutput<typeof sortDirectionShape>;

/** One line of a view's sort order. The first active line decides, and the next ones are used for equal values. */
export interface SortLine {
  /** `title`, `created_at`, `updated_at`, or the id of a field. */
  key: string;
  /** Null if the line is not used for sorting. */
  direction: SortDirection | null;
}

/** The highest number of active lines. The site refuses more. */
export const MOST_SORT_LINES = 5;

/** The active lines in a request. */
export const sortOrdersShape = v.pipe(
  v.array(v.object({ key: v.string(), direction: sortDirectionShape })),
  v.maxLength(MOST_SORT_LINES),
);
export type SortOrders = v.InferOutput<typeof sortOrdersShape>;

export const ordersQuery = (lines: readonly SortLine[]): SortOrders =>
  lines.flatMap(({ key, direction }) => (direction ? [{ key, direction }] : []));

export const canSortMore = (lines: readonly SortLine[]) => activeSortLineCount(lines) < MOST_SORT_LINES;

export const activeSortLineCount = (lines: readonly SortLine[]) => ordersQuery(lines).length;
