import { isRecord } from '../value/is-record';
import type { Endpoint } from './endpoint';

/** What requests of this page have made, as `path id`. */
const made = new Set<string>();

type Id = string | number;

const keyOf = ({ path }: Pick<Endpoint, 'path'>, id: Id) => `${path} ${id}`;

/** `call` remembers with this what each response has brought, so that it is not found for another request. */
export function rememberMade(create: Endpoint, answer: unknown): void {
  const row = isRecord(answer) && isRecord(answer.data) ? answer.data : answer;
  if (isRecord(row) && ['string', 'number'].includes(typeof row.id)) made.add(keyOf(create, row.id as Id));
}

/**
 * For the `look` of a request that creates something: finds the thing in the list that was read after the response was
 * lost. It was not in the list `before`, no other request of this page has made it, and `isSent` tells whether it is like
 * the thing that was sent. Each row is found only once: if the same thing was created twice, there must be two.
 */
export function findNew<Row extends { id: Id }>(
  create: Endpoint,
  rows: readonly Row[],
  before: Iterable<Id>,
  isSent: (row: Row) => boolean,
): Row | null {
  const known = new Set([...before].map(String));
  const isNew = (row: Row) => !known.has(String(row.id)) && !made.has(keyOf(create, row.id)) && isSent(row);
  const found = rows.find(isNew) ?? null;
  if (found) made.add(keyOf(create, found.id));
  return found;
}
