import type { SqlBool } from 'kysely';
import { columnNamed, rawSql } from './raw-sql';

/**
 * `column is null`, written so that SQLite cannot use the column's index. Nearly all messages have no `parent_id`.
 * Without statistics, SQLite does not know that, and may search all messages on the device through that index instead
 * of using the conversation's.
 */
export const isUnset = (column: string) => rawSql<SqlBool>`+${columnNamed(column)} is null`;

/** `column in (…)` with one bound value, because SQLite limits the number of values in a statement. */
export const isAmong = (column: string, values: readonly string[]) =>
  rawSql<SqlBool>`${columnNamed(column)} in (select value from json_each(${JSON.stringify(values)}))`;
