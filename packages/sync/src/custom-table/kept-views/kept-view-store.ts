/*
 * Stores copies of views in the local database and reads them back for use without the site. A
 * view's key, built from its kind and id, ties together its entry among the recently opened views,
 * its copy, its table record, its rows, its events and its undated lines. Writes run in
 * transactions, so a reader finds either the old copy or the new one. A view needs an entry among
 * the recent ones, or the next trimming deletes its copy. Stored JSON is checked on reading, and
 * what cannot be read is left out.
 */
import type { Transaction } from '@powersync/common';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { WorkspaceDatabase } from '../../local-workspace-store/local-workspace-store';
import {
  KEPT_VIEW_COPIES_TABLE,
  KEPT_VIEW_EVENTS_TABLE,
  KEPT_VIEW_LISTS_TABLE,
  KEPT_VIEW_RECENTS_TABLE,
  KEPT_VIEW_ROWS_TABLE,
  KEPT_VIEW_TABLES_TABLE,
  KEPT_VIEW_UNDATED_LINES_TABLE,
} from '../kept-view-schema';
import type {
  KeptRange,
  KeptRecord,
  KeptViewCopy,
  KeptViewKind,
  KeptViewName,
  KeptViews,
} from '../kept-views';
import { eventSpanMs, splitKeptLists, type MsWindow } from './kept-view-extras';

export type KeptViewListInfo = NonNullable<Awaited<ReturnType<KeptViews['readViewListInfo']>>>;

export interface CopyState extends KeptViewName {
  readAt: string;
}

/**
 * The count of kept rows is missing from the copy here because replaceCopy takes it from the
 * length of the rows.
 */
export interface NewCopy {
  copy: Omit<KeptViewCopy, 'keptRowCount'>;
  rows: KeptRecord[];
  viewListInfo: KeptViewListInfo;
}

export type KeptViewDatabase = Pick<WorkspaceDatabase, 'getAll' | 'getOptional' | 'writeTransaction'>;
export type KeptViewStore = ReturnType<typeof createKeptViewStore>;

/**
 * Serves as the id of a recent entry, a copy and its table record, and as the copy_id of rows,
 * events and undated lines. The board a has the key "board:a", so a dataset view with the same id
 * does not collide with it.
 */
export const keptViewKey = (kind: KeptViewKind, viewId: string): string => `${kind}:${viewId}`;

const COPY_COLUMNS = `copy.kind, copy.view_id, copy.view_json, copy.extras_json, copy.read_at, copy.complete,
  copy.row_count, copy.kept_row_count, source.table_json`;
/**
 * The join is an inner one: a copy whose table record is absent is not returned by readCopy or
 * readCopies.
 */
const COPY_SOURCE = `${KEPT_VIEW_COPIES_TABLE} AS copy JOIN ${KEPT_VIEW_TABLES_TABLE} AS source ON source.id = copy.id`;

/** The tables whose rows belong to a copy by its key. */
const TABLES_OF_COPIES = [KEPT_VIEW_ROWS_TABLE, KEPT_VIEW_EVENTS_TABLE, KEPT_VIEW_UNDATED_LINES_TABLE];

/**
 * A joined record as the database returns it: the JSON is still text, and complete is 1 or 0. The
 * names must match COPY_COLUMNS, since nothing converts them before copyOf.
 */
interface CopyRow {
  kind: KeptViewKind;
  view_id: string;
  view_json: string;
  extras_json: string;
  read_at: string;
  complete: number;
  row_count: number;
  kept_row_count: number;
  table_json: string;
}

/**
 * Reads and writes the copies of the views that are stored on this device. A copy is always written completely, in
 * one transaction.
 */
export function createKeptViewStore(database: KeptViewDatabase) {
  // Drops records that cannot be parsed, so a page may hold fewer records than its limit although
  // more follow.
  const readRecords = async (sql: string, values: unknown[]): Promise<KeptRecord[]> =>
    (await database.getAll<{ json: string }>(sql, values)).flatMap<KeptRecord>(
      ({ json }) => recordIn(json) ?? [],
    );

  return {
    async isRecent(kind: KeptViewKind, viewId: string): Promise<boolean> {
      const sql = `SELECT id FROM ${KEPT_VIEW_RECENTS_TABLE} WHERE id = ?`;
      return (await database.getOptional(sql, [keptViewKey(kind, viewId)])) !== null;
    },

    async writeRecent(kind: KeptViewKind, viewId: string, openedAt: string): Promise<void> {
      const id = keptViewKey(kind, viewId);
      // Deleting before inserting leaves one entry for a view that is opened again, now with the
      // later time, which moves it to the front of readRecents.
      await database.writeTransaction(async (transaction) => {
        await transaction.execute(`DELETE FROM ${KEPT_VIEW_RECENTS_TABLE} WHERE id = ?`, [id]);
        await insert(transaction, KEPT_VIEW_RECENTS_TABLE, {
          id,
          kind,
          view_id: viewId,
          opened_at: openedAt,
        });
      });
    },

    /** Sorted by when they were opened, the most recent one first. */
    readRecents: (): Promise<KeptViewName[]> =>
      database.getAll<KeptViewName>(
        `SELECT kind, view_id AS viewId FROM ${KEPT_VIEW_RECENTS_TABLE} ORDER BY opened_at DESC, id`,
      ),

    /** Deletes all copies except those of the most recently opened views, and keeps only the first rows of these. */
    async keepRecentFirstBatches(recentCount: number, rowLimit: number): Promise<void> {
      // The first statement adds an order and a limit to this query. The later ones use it as it
      // is, because by then the table holds just the views to keep. Trimming the recent entries
      // must therefore come first.
      const recents = `SELECT id FROM ${KEPT_VIEW_RECENTS_TABLE}`;
      await database.writeTransaction(async (transaction) => {
        await transaction.execute(
          `DELETE FROM ${KEPT_VIEW_RECENTS_TABLE}
           WHERE id NOT IN (${recents} ORDER BY opened_at DESC, id LIMIT ?)`,
          [recentCount],
        );
        // This also removes the data of copies that had no recent entry to begin with.
        for (const table of TABLES_OF_COPIES)
          await transaction.execute(`DELETE FROM ${table} WHERE copy_id NOT IN (${recents})`);
        for (const table of [KEPT_VIEW_TABLES_TABLE, KEPT_VIEW_COPIES_TABLE])
          await transaction.execute(`DELETE FROM ${table} WHERE id NOT IN (${recents})`);
        // Positions start at 0, so a limit of 100 keeps positions 0 to 99. Events and undated
        // lines are not shortened.
        await transaction.execute(`DELETE FROM ${KEPT_VIEW_ROWS_TABLE} WHERE position >= ?`, [rowLimit]);
        // A copy that lost rows can no longer count as complete. One with 120 kept rows and a
        // limit of 100 now reports 100, while row_count still holds the total. Copies within the
        // limit stay unchanged.
        await transaction.execute(
          `UPDATE ${KEPT_VIEW_COPIES_TABLE} SET kept_as = 'recent', complete = 0, kept_row_count = ?
           WHERE kept_row_count > ?`,
          [rowLimit, rowLimit],
        );
      });
    },

    // Replaces whatever is stored for the view. If a step throws, even while a row is turned into
    // JSON, the transaction is rolled back and the former copy remains. No recent entry is written
    // here, so the caller has to see to that with writeRecent.
    async replaceCopy({ copy, rows, viewListInfo }: NewCopy): Promise<void> {
      const { kind, viewId, view, table } = copy;
      const key = keptViewKey(kind, viewId);
      // Events and undated lines go to their own tables, where they can be read by period or by
      // page. The extras of a copy that is read back therefore do not contain them.
      const { rest, events, undatedLines } = splitKeptLists(copy.extras);
      await database.writeTransaction(async (transaction) => {
        // The ids of rows, events and lines are built from the key and a position, so the former
        // ones would collide with the new ones, and a shorter copy would leave old rows behind.
        await deleteCopyRows(transaction, key);
        await insert(transaction, KEPT_VIEW_COPIES_TABLE, {
          id: key,
          kind,
          view_id: viewId,
          table_id: String(table.id),
          view_json: JSON.stringify(view),
          extras_json: JSON.stringify(rest),
          read_at: copy.readAt,
          complete: copy.complete ? 1 : 0,
          row_count: copy.rowCount,
          kept_row_count: rows.length,
          kept_as: 'recent',
          has_mark: 0,
        });
        // Stored under the key of the view rather than the id of the table, so two views of one
        // table each hold the version that was read with them.
        await insert(transaction, KEPT_VIEW_TABLES_TABLE, { id: key, table_json: JSON.stringify(table) });

        // The position preserves the order in which the rows were sent. The row id is stored as
        // text, so that readRow can find a row whose id was sent as a number.
        await insertAll(
          transaction,
          KEPT_VIEW_ROWS_TABLE,
          rows.map((row, position) => ({
            id: `${key}:${position}`,
            copy_id: key,
            position,
            row_id: String(row.id),
            row_json: JSON.stringify(row),
          })),
        );
        // The zone decides whether an end falls on the first moment of a day. It is read once, so
        // that the events of a copy are measured alike.
        const { timeZone } = new Intl.DateTimeFormat().resolvedOptions();
        await insertAll(
          transaction,
          KEPT_VIEW_EVENTS_TABLE,
          events.flatMap((event, place) => {
            // An event whose start cannot be read has no span and is not stored. Its place is
            // still counted, which leaves a gap in the ids.
            const span = eventSpanMs(event, timeZone);
            return span
              ? {
                  id: `${key}:${place}`,
                  copy_id: key,
                  start_ms: span.startMs,
                  end_ms: span.endMs,
                  event_json: JSON.stringify(event),
                }
              : [];
          }),
        );
        await insertAll(
          transaction,
          KEPT_VIEW_UNDATED_LINES_TABLE,
          undatedLines.map((line, position) => ({
            id: `${key}:${position}`,
            copy_id: key,
            position,
            line_json: JSON.stringify(line),
          })),
        );

        // The order and the projects belong to a kind, not to one view, so the copy written last
        // determines them for its whole kind. Deleting a view does not remove them.
        await transaction.execute(`DELETE FROM ${KEPT_VIEW_LISTS_TABLE} WHERE id = ?`, [kind]);
        await insert(transaction, KEPT_VIEW_LISTS_TABLE, {
          id: kind,
          kind,
          view_order_json: JSON.stringify(viewListInfo.viewOrder),
          projects_json: JSON.stringify(viewListInfo.projects),
        });
      });
    },

    async deleteView(kind: KeptViewKind, viewId: string): Promise<void> {
      const key = keptViewKey(kind, viewId);
      await database.writeTransaction(async (transaction) => {
        await transaction.execute(`DELETE FROM ${KEPT_VIEW_RECENTS_TABLE} WHERE id = ?`, [key]);
        await deleteCopyRows(transaction, key);
      });
    },

    // Reads neither the JSON nor the table record, so it also lists copies that readCopy would
    // reject.
    readCopyStates: (): Promise<CopyState[]> =>
      database.getAll<CopyState>(
        `SELECT kind, view_id AS viewId, read_at AS readAt FROM ${KEPT_VIEW_COPIES_TABLE}`,
      ),

    async readCopies(kind: KeptViewKind): Promise<KeptViewCopy[]> {
      const sql = `SELECT ${COPY_COLUMNS} FROM ${COPY_SOURCE} WHERE copy.kind = ?`;
      return (await database.getAll<CopyRow>(sql, [kind])).flatMap((row) => copyOf(row) ?? []);
    },

    // Null means either that nothing is stored or that the stored copy cannot be read.
    async readCopy(kind: KeptViewKind, viewId: string): Promise<KeptViewCopy | null> {
      const sql = `SELECT ${COPY_COLUMNS} FROM ${COPY_SOURCE} WHERE copy.id = ?`;
      const row = await database.getOptional<CopyRow>(sql, [keptViewKey(kind, viewId)]);
      return row && copyOf(row);
    },

    // The offset is compared with the position instead of skipping records, which works because
    // positions run from 0 without gaps.
    readRows: (kind: KeptViewKind, viewId: string, { offset, limit }: KeptRange) =>
      readRecords(
        `SELECT row_json AS json FROM ${KEPT_VIEW_ROWS_TABLE} WHERE copy_id = ? AND position >= ?
         ORDER BY position LIMIT ?`,
        [keptViewKey(kind, viewId), offset, limit],
      ),

    /** Two views may have different versions of the same row. The copy of the view `through` is preferred. */
    async readRow(rowId: string, through: KeptViewName | null): Promise<KeptRecord | null> {
      // The comparison yields 1 for the preferred copy and 0 for others, so descending order puts
      // it first. If that view does not hold the row, the copy read most recently supplies it.
      const [row] = await readRecords(
        `SELECT held.row_json AS json FROM ${KEPT_VIEW_ROWS_TABLE} AS held
         JOIN ${KEPT_VIEW_COPIES_TABLE} AS copy ON copy.id = held.copy_id
         WHERE held.row_id = ? ORDER BY copy.id = ? DESC, copy.read_at DESC, copy.id LIMIT 1`,
        [rowId, through ? keptViewKey(through.kind, through.viewId) : ''],
      );
      return row ?? null;
    },

    async readViewListInfo(kind: KeptViewKind): Promise<KeptViewListInfo | null> {
      const row = await database.getOptional<{ view_order_json: string; projects_json: string }>(
        `SELECT view_order_json, projects_json FROM ${KEPT_VIEW_LISTS_TABLE} WHERE id = ?`,
        [kind],
      );
      if (!row) return null;
      const projects = parsedJson(row.projects_json);
      return {
        viewOrder: recordIn(row.view_order_json) ?? {},
        projects: Array.isArray(projects) ? projects.filter(isPlainRecord) : [],
      };
    },

    // Finds events that overlap the window, with both borders exclusive. For 10:00 to 11:00, an
    // event from 8:00 to 10:00 is left out, as is one that starts at 11:00. One at 10:00 without
    // an end is found, because its span lasts at least one millisecond.
    readEvents: (viewId: string, { startMs, endMs }: MsWindow) =>
      readRecords(
        `SELECT event_json AS json FROM ${KEPT_VIEW_EVENTS_TABLE}
         WHERE copy_id = ? AND start_ms < ? AND end_ms > ? ORDER BY start_ms, id`,
        [keptViewKey('calendar', viewId), endMs, startMs],
      ),

    readUndatedLines: (viewId: string, { offset, limit }: KeptRange) =>
      readRecords(
        `SELECT line_json AS json FROM ${KEPT_VIEW_UNDATED_LINES_TABLE} WHERE copy_id = ? AND position >= ?
         ORDER BY position LIMIT ?`,
        [keptViewKey('calendar', viewId), offset, limit],
      ),
  };
}

/** Returns null for a text that is not a valid record. Invalid data is treated as not stored. */
function recordIn(json: string): KeptRecord | null {
  const value = parsedJson(json);
  return isPlainRecord(value) ? value : null;
}

function copyOf(row: CopyRow): KeptViewCopy | null {
  const [view, table, extras] = [row.view_json, row.table_json, row.extras_json].map(recordIn);
  // One unreadable part is enough to reject the copy, since a view cannot be used without its
  // table or extras.
  if (!view || !table || !extras) return null;
  return {
    kind: row.kind,
    viewId: row.view_id,
    view,
    table,
    readAt: row.read_at,
    complete: row.complete === 1,
    rowCount: row.row_count,
    keptRowCount: row.kept_row_count,
    extras,
  };
}

/**
 * Runs inside the caller's transaction and leaves the recent entry alone, so that replaceCopy does
 * not make the view lose its place.
 */
async function deleteCopyRows(transaction: Transaction, key: string): Promise<void> {
  for (const table of TABLES_OF_COPIES)
    await transaction.execute(`DELETE FROM ${table} WHERE copy_id = ?`, [key]);
  for (const table of [KEPT_VIEW_TABLES_TABLE, KEPT_VIEW_COPIES_TABLE])
    await transaction.execute(`DELETE FROM ${table} WHERE id = ?`, [key]);
}

const insert = (transaction: Transaction, table: string, row: Record<string, unknown>): Promise<void> =>
  insertAll(transaction, table, [row]);

/**
 * Bounds the JSON text passed to one statement: 1200 rows are written as 500, 500 and 200.
 */
const ROWS_OF_STATEMENT = 500;

/** The names of the table and the columns come from this module, and never from outside. */
async function insertAll(
  transaction: Transaction,
  table: string,
  rows: readonly Record<string, unknown>[],
): Promise<void> {
  // The columns come from the first row and the values are matched by place, so the rows must have
  // the same keys in the same order. Without rows, no statement is run.
  const columns = Object.keys(rows[0] ?? {});
  // The second column, for example, reads '$[1]' of its row's array. A whole batch is thus one
  // bound parameter, however many rows and columns it has.
  const values = columns.map((_, at) => `json_extract(value, '$[${at}]')`);
  for (let at = 0; at < rows.length; at += ROWS_OF_STATEMENT)
    await transaction.execute(
      `INSERT INTO ${table} (${columns.join(', ')}) SELECT ${values.join(', ')} FROM json_each(?)`,
      [JSON.stringify(rows.slice(at, at + ROWS_OF_STATEMENT).map((row) => Object.values(row)))],
    );
}
