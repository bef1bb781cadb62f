import { isDeeperThan } from '@velmora/core/json/is-deeper-than';
import { isRecord } from '@velmora/core/value/is-record';
import { parsedJson } from '@velmora/core/json/parsed-json';

const TIME_COLUMN = /_(at|since|until)$/;
const ZONED_TIME = /^\d{4}-\d\d-\d\dT.*(Z|[+-]\d\d:\d\d)$/;
const JSON_COLUMNS = new Set(['metadata', 'mentions', 'settings']);
const DEEPEST_REORDERED = 500;
const TAIPEI_OFFSET_MS = 8 * 3_600_000;

/** A row's columns in the form in which the real sync service sends them out of PostgreSQL. */
export function wireRow({ id: _id, ...columns }: { id: string }): Record<string, unknown> {
  return Object.fromEntries(Object.entries(columns).map(([name, value]) => [name, wireValue(name, value)]));
}

/** A time as clients get it through the sync: Taipei's clock, six digits of the second, and no zone. */
export const syncedTimeOf = (time: string) =>
  new Date(Date.parse(time) + TAIPEI_OFFSET_MS).toISOString().replace('Z', '000');

function wireValue(column: string, value: unknown): unknown {
  if (typeof value !== 'string') return value;
  if (TIME_COLUMN.test(column) && ZONED_TIME.test(value)) return syncedTimeOf(value);
  const json = JSON_COLUMNS.has(column) ? parsedJson(value) : null;
  // `JSON.stringify` is recursive, and would overflow the stack.
  return json === null || isDeeperThan(DEEPEST_REORDERED, json)
    ? value
    : JSON.stringify(json, withKeysReordered);
}

/** PostgreSQL stores the keys of a JSON object by their length first, and then by their bytes. */
function withKeysReordered(_key: string, value: unknown): unknown {
  if (!isRecord(value) || Array.isArray(value)) return value;
  const order = (one: Buffer, other: Buffer) => one.length - other.length || one.compare(other);
  return Object.fromEntries(
    Object.entries(value).toSorted(([one], [other]) => order(Buffer.from(one), Buffer.from(other))),
  );
}
