/*
 * Stores row bodies in the local workspace database, one copy for each row, with the updates that
 * come later in a second table. Every operation first opens the store for the given person, and a
 * write checks the person again inside its transaction. Writing a copy replaces the earlier one
 * and then deletes the oldest copies above the limit. The marks come from another table and count
 * as known only while the sync is trusted, so a watcher reads again both when that table changes
 * and when trust is reported.
 */
import type { Transaction } from '@powersync/common';
import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import {
  UNKNOWN_BODIES_MARK,
  type BodiesMark,
  type RowBodyCopy,
} from '@velmora/core/custom-data/row-body-copy';
import type { LocalWorkspaceStore, WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import { readAtEachChange } from '../local-workspace-store/read-at-each-change';
import type { WorkspaceRows } from '../local-workspace-store/workspace-schema';
import { followSync, type SyncTrust } from './follow-sync';
import type { RowBodyCache } from './row-body-cache';
import { TABLE_CHANGE_MARKS_TABLE } from './table-change-mark-schema';

const MOST_COPIES = 100;

type Store = Pick<LocalWorkspaceStore, 'openFor' | 'openLocal' | 'openedFor' | 'connectedAt'>;

export function rowBodyCacheOver(store: Store, now: () => number = Date.now): RowBodyCache {
  // Reads of a mark and all watchers of one database share one follower. The weak keys let a
  // database that is no longer used be released together with its follower.
  const trusts = new WeakMap<WorkspaceDatabase, SyncTrust>();

  /** Returns null if the store was cleared or opened for another person meanwhile. */
  const openFor = async (personId: string): Promise<WorkspaceDatabase | null> => {
    await store.openFor(personId);
    const database = await store.openLocal();
    return store.openedFor() === personId ? database : null;
  };

  /** The store may be cleared while a write is waiting. Nothing may be written after that. */
  const write = async (personId: string, change: (transaction: Transaction) => Promise<void>) => {
    // If the store is not open for this person, the write ends without an error and stores
    // nothing.
    const database = await openFor(personId);
    await database?.writeTransaction(async (transaction) => {
      if (store.openedFor() === personId) await change(transaction);
    });
  };

  const trustOf = (database: WorkspaceDatabase) => {
    let trust = trusts.get(database);
    if (!trust) {
      trust = followSync(store, database);
      trusts.set(database, trust);
    }
    return trust;
  };

  const markOf = async (database: WorkspaceDatabase, tableId: string): Promise<BodiesMark> => {
    const trust = trustOf(database);
    if (!trust.trusted()) return UNKNOWN_BODIES_MARK;
    const row = await database.getOptional<{ bodies_changed_at: string | null }>(
      `SELECT bodies_changed_at FROM ${TABLE_CHANGE_MARKS_TABLE} WHERE id = ?`,
      [tableId],
    );
    const bodiesChangedAt = row?.bodies_changed_at ?? null;
    // Trust is checked a second time because it may have been lost during the query. A table
    // without a row, or without a time in it, also has an unknown mark.
    return bodiesChangedAt !== null && trust.trusted()
      ? { known: true, bodiesChangedAt }
      : UNKNOWN_BODIES_MARK;
  };

  return {
    async read(personId, rowId) {
      const database = await openFor(personId);
      if (!database) return null;
      // Both queries run in one transaction, so that a copy is never combined with the extra
      // updates of a later one.
      return database.readTransaction(async (transaction) => {
        const row = await transaction.getOptional<WorkspaceRows['row_body_copies']>(
          'SELECT * FROM row_body_copies WHERE id = ? AND user_id = ?',
          [rowId, personId],
        );
        if (!row) return null;
        const extras = await transaction.getAll<{ payload: string }>(
          'SELECT payload FROM row_body_extras WHERE row_id = ? ORDER BY position',
          [rowId],
        );
        return copyOf(
          row,
          extras.map((extra) => extra.payload),
        );
      });
    },

    write: (personId, rowId, copy) =>
      write(personId, async (transaction) => {
        await deleteCopy(transaction, rowId);
        await transaction.execute(
          `INSERT INTO row_body_copies (id, user_id, table_id, updates_json, last_id, content_json, mark_known,
             mark_bodies_changed_at, kept_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
          [
            rowId,
            personId,
            copy.tableId,
            JSON.stringify(copy.updates),
            copy.lastId,
            copy.content == null ? null : JSON.stringify(copy.content),
            copy.mark.known ? 1 : 0,
            copy.mark.known ? copy.mark.bodiesChangedAt : null,
            new Date(now()).toISOString(),
          ],
        );
        // The positions start at 0 and keep the order of the updates, which a read relies on.
        for (const [position, payload] of copy.extra.entries())
          await insertExtra(transaction, rowId, position, payload);
        // This runs in the same transaction as the insert, so the limit holds again as soon as the
        // new copy is visible.
        await prune(transaction);
      }),

    append: (personId, rowId, payload) =>
      write(personId, async (transaction) => {
        // The check and the insert share a transaction, so the copy cannot be deleted between them
        // and leave an update without a copy.
        const copy = await transaction.getOptional(
          'SELECT id FROM row_body_copies WHERE id = ? AND user_id = ?',
          [rowId, personId],
        );
        if (!copy) return;
        // After a write with three extra updates at positions 0, 1 and 2, the next one is 3.
        // Without any, MAX gives null and the position is 0.
        const { next } = await transaction.get<{ next: number }>(
          'SELECT COALESCE(MAX(position) + 1, 0) AS next FROM row_body_extras WHERE row_id = ?',
          [rowId],
        );
        await insertExtra(transaction, rowId, next, payload);
      }),

    forget: (personId, rowId) => write(personId, (transaction) => deleteCopy(transaction, rowId)),

    async mark(personId, tableId) {
      const database = await openFor(personId);
      return database ? markOf(database, tableId) : UNKNOWN_BODIES_MARK;
    },

    watchMark: (personId, tableId, listener) =>
      beginWhenReady(
        openFor(personId),
        (database) => {
          if (!database) return () => {};
          const reads = readAtEachChange(database, {
            tables: [TABLE_CHANGE_MARKS_TABLE],
            read: () => markOf(database, tableId),
            tell: listener,
            errorText: "[sync] a table's bodies mark could not be read:",
          });
          // The mark depends on trust as well as on the table, and trust can be gained without a
          // change to the row.
          const stopTrust = trustOf(database).onTrusted(reads.ask);
          return () => {
            reads.stop();
            stopTrust();
          };
        },
        (error) => console.warn('[sync] the bodies marks could not be watched:', error),
      ),
  };
}

/**
 * Turns the stored columns back into a copy. The mark is known only if both its flag and its time
 * are stored.
 */
function copyOf(row: WorkspaceRows['row_body_copies'], extra: string[]): RowBodyCopy {
  return {
    tableId: row.table_id ?? '',
    updates: JSON.parse(row.updates_json ?? '[]') as string[],
    lastId: row.last_id,
    extra,
    content: row.content_json === null ? null : JSON.parse(row.content_json),
    mark:
      row.mark_known === 1 && row.mark_bodies_changed_at !== null
        ? { known: true, bodiesChangedAt: row.mark_bodies_changed_at }
        : UNKNOWN_BODIES_MARK,
  };
}

/**
 * The id joins the row and the position, such as "a:2" for the third update of row "a", so a
 * position may be used only once for each row.
 */
async function insertExtra(transaction: Transaction, rowId: string, position: number, payload: string) {
  await transaction.execute(
    'INSERT INTO row_body_extras (id, row_id, position, payload) VALUES (?, ?, ?, ?)',
    [`${rowId}:${position}`, rowId, position, payload],
  );
}

/**
 * The extra updates are found by the row's id alone. If they stayed behind, they would be read as
 * part of the next copy of that row.
 */
async function deleteCopy(transaction: Transaction, rowId: string) {
  await transaction.execute('DELETE FROM row_body_extras WHERE row_id = ?', [rowId]);
  await transaction.execute('DELETE FROM row_body_copies WHERE id = ?', [rowId]);
}

async function prune(transaction: Transaction) {
  // SQLite needs a LIMIT before an OFFSET, and -1 means no limit. With 101 copies, the newest 100
  // are skipped and the oldest is returned. The times are ISO texts in UTC, so they sort by age,
  // and the id settles equal times.
  const old = await transaction.getAll<{ id: string }>(
    'SELECT id FROM row_body_copies ORDER BY kept_at DESC, id LIMIT -1 OFFSET ?',
    [MOST_COPIES],
  );
  for (const { id } of old) await deleteCopy(transaction, id);
}
