import { isRecord } from '../value/is-record';
import type { Endpoint } from './endpoint';
import { type Look, looksOfFailures, type Preparable } from './repeat-until-known';
import { markOutcomeUnknown } from './request-failures';

/** The rows that requests of this page have created, each as the path of its endpoint and its id. */
const made = new Set<string>();

type Id = string | number;

const keyOf = ({ path }: Pick<Endpoint, 'path'>, id: Id) => `${path} ${id}`;

/** `call` records the row in each response with this, so that `findNew` does not take it for that of another request. */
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

interface MadeInList<Row, Answer> {
  /** Reads the list in which the new row will be. */
  read(): Promise<readonly Row[]>;
  /** Whether a row is like the one that is sent. */
  isSent(row: Row): boolean;
  /** The response that was lost, made from the row that was found. */
  answerOf(row: Row): Answer | Promise<Answer>;
}

/**
 * The `look` of a request that creates a row of a list:
 *
 *     const look = lookInList(create, { read, isSent: ({ name }) => name === body.name, answerOf: (row) => row });
 *     return call(http, create, { body, look });
 */
export const lookInList = <Row extends { id: Id }, Answer>(
  create: Endpoint,
  { read, isSent, answerOf }: MadeInList<Row, Answer>,
): Preparable<() => Promise<Answer | null>> => {
  let row: Row | null = null;
  return lookSince(
    async () => (await read()).map(({ id }) => id),
    async (before) => {
      // `answerOf` may read more and fail. `findNew` finds each row only once, so the next look goes on with this one.
      row ??= findNew(create, await read(), before, isSent);
      const answer = row && (await answerOf(row));
      row = null;
      return answer;
    },
  );
};

/** A `look` that finds what was not there `before` the request. */
export function lookSince<Before, Answer>(
  readBefore: () => Promise<Before>,
  find: (before: Before) => Promise<Answer | null>,
): Preparable<() => Promise<Answer | null>> {
  let before: { value: Before } | undefined;
  const prepare = async () => void (before ??= { value: await readBefore() });
  return Object.assign(async () => (before ? find(before.value) : null), { prepare });
}

/** What a form has tried to create so far. Each opening begins with an empty one. */
export interface MakeTries<Made> {
  made?: Made | null | undefined;
  look?: Look<unknown> | undefined;
}

/**
 * For a form that saves itself while the person is typing, and must not create a second thing unasked. If the response to
 * `make` was lost, the next call finds what was created and changes that.
 */
export async function makeOnce<Made>(
  tries: MakeTries<Made>,
  make: () => Promise<Made>,
  change: (made: Made) => Promise<Made>,
): Promise<Made> {
  const find = () => tries.look?.().catch((error: unknown) => Promise.reject(markOutcomeUnknown(error)));
  tries.made ??= (await find()) as Made | null | undefined;
  if (tries.made) return change(tries.made);
  return make().catch((error: Error) => {
    tries.look = looksOfFailures.get(error) ?? tries.look;
    throw error;
  });
}
