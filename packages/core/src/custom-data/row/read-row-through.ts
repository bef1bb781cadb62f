import { failureOf } from '../../http/request-failures';
import type { ViewRef } from '../../table-view/view-ref';

/**
 * Reads a row that an address names. The view beside it may be gone, or may not show the row any more, so a refused
 * read is tried once more through any view that does.
 */
export async function readRowThrough<Row>(
  read: (key: string, view: ViewRef | null) => Promise<Row>,
  key: string,
  through: ViewRef | null,
): Promise<Row> {
  if (!through) return read(key, null);
  try {
    return await read(key, through);
  } catch (error) {
    if (!failureOf(error)) throw error;
    return read(key, null);
  }
}
