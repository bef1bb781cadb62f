import * as v from 'valibot';

export const sortDirectionShape = v.picklist(['asc', 'desc']);
export type SortDirection = v.InferOutput<typeof sortDirectionShape>;

/** One line of a view's Row Order. The lines that sort decide the order from the top down. */
export interface SortLine {
  /** `title`, `created_at`, `updated_at`, or a field's id. */
  key: string;
  /** Null for a line that does not sort. */
  direction: SortDirection | null;
}

/** The most lines that may sort at once. The site refuses more. */
export const MOST_SORT_LINES = 5;

/** The lines that sort, as a read sends them. */
export const sortOrdersShape = v.pipe(
  v.array(v.object({ key: v.string(), direction: sortDirectionShape })),
  v.maxLength(MOST_SORT_LINES),
);
export type SortOrders = v.InferOutput<typeof sortOrdersShape>;

export const ordersQuery = (lines: readonly SortLine[]): SortOrders =>
  lines.flatMap(({ key, direction }) => (direction ? [{ key, direction }] : []));

export const canSortMore = (lines: readonly SortLine[]) => activeSortLineCount(lines) < MOST_SORT_LINES;

export const activeSortLineCount = (lines: readonly SortLine[]) => ordersQuery(lines).length;
