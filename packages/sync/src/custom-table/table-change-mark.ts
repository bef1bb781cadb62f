/**
 * The times at which a table last changed on the site. The data is not included, so after a change the table must be
 * read again.
 */
export interface TableChangeMark {
  rowsChangedAt: string | null;
  fieldsChangedAt: string | null;
  viewsChangedAt: string | null;
}

export interface TableChangeMarkSource {
  /**
   * Calls the listener when the device has the table's mark, and each time one of its times changes. Returns the
   * function that unsubscribes it.
   */
  watch(tableId: string, listener: (mark: TableChangeMark) => void): () => void;
}

/** The times are compared as texts, so the same time in another format counts as a change. */
export function sameTableChangeMark(one: TableChangeMark, other: TableChangeMark): boolean {
  return (
    one.rowsChangedAt === other.rowsChangedAt &&
    one.fieldsChangedAt === other.fieldsChangedAt &&
    one.viewsChangedAt === other.viewsChangedAt
  );
}
