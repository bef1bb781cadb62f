/** When a table last changed at the site. It carries no data: whoever sees a newer one reads again. */
export interface TableChangeMark {
  rowsChangedAt: string | null;
  fieldsChangedAt: string | null;
  viewsChangedAt: string | null;
}

export interface TableChangeMarkSource {
  /**
   * Calls the listener once the device holds the table's mark and each time one of its times changes. The returned
   * function ends the watch; the listener hears nothing after it.
   */
  watch(tableId: string, listener: (mark: TableChangeMark) => void): () => void;
}

/** The times are compared as texts: one moment written in two ways counts as a change. */
export function sameTableChangeMark(one: TableChangeMark, other: TableChangeMark): boolean {
  return (
    one.rowsChangedAt === other.rowsChangedAt &&
    one.fieldsChangedAt === other.fieldsChangedAt &&
    one.viewsChangedAt === other.viewsChangedAt
  );
}
