/*
 * Watches one table's change mark in the local database and tells the listener about it. Once the
 * store is open, a first read is requested, and the marks table is then read again at each change.
 * The last mark that was told is remembered for each watcher, so that repeated reads with the same
 * times stay silent.
 */
import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import type { LocalWorkspaceStore, WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import { readAtEachChange } from '../local-workspace-store/read-at-each-change';
import { sameTableChangeMark, type TableChangeMark, type TableChangeMarkSource } from './table-change-mark';
import { TABLE_CHANGE_MARKS_TABLE } from './table-change-mark-schema';

/** Reads the marks from the store that all windows share. */
export const tableChangeMarkSourceOver = (
  store: Pick<LocalWorkspaceStore, 'openLocal'>,
): TableChangeMarkSource => ({
  watch(tableId, listener) {
    const watch = (database: WorkspaceDatabase) => {
      let told: TableChangeMark | null = null;
      const reads = readAtEachChange(database, {
        tables: [TABLE_CHANGE_MARKS_TABLE],
        read: () => readMark(database, tableId),
        tell(mark) {
          // The marks table has rows for other tables too, and a time for bodies that is not
          // compared here. A change to either causes a read, but no call. Without a row nothing is
          // told, and the first mark found is passed on.
          if (!mark || (told && sameTableChangeMark(told, mark))) return;
          told = mark;
          listener(mark);
        },
        errorText: '[sync] a Table Change Mark could not be read:',
      });
      reads.ask();
      return reads.stop;
    };
    return beginWhenReady(store.openLocal(), watch, (error) =>
      console.warn('[sync] the Table Change Marks could not be watched:', error),
    );
  },
});

async function readMark(database: WorkspaceDatabase, tableId: string): Promise<TableChangeMark | null> {
  return database.getOptional<TableChangeMark>(
    `SELECT rows_changed_at AS rowsChangedAt, fields_changed_at AS fieldsChangedAt,
            views_changed_at AS viewsChangedAt
     FROM ${TABLE_CHANGE_MARKS_TABLE} WHERE id = ?`,
    [tableId],
  );
}
