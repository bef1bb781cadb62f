import { errorMessage } from '../http/failure-lines';

/**
 * What is known of a list or a value that comes from the site or the local database. Only what is `there` can be
 * empty: of anything else nobody can say that there is none.
 */
export type Read<T> =
  | { state: 'reading' }
  | ({ state: 'failed' } & ReadFailure)
  /** `stale` tells why the last try to read it again brought nothing newer. */
  | { state: 'there'; value: T; stale?: ReadFailure };

export interface ReadFailure {
  words: string;
  again?: () => void;
}

export const READING: Read<never> = { state: 'reading' };

export const there = <T>(value: T): Read<T> => ({ state: 'there', value });

export const failedRead = (words: string, again?: () => void): Read<never> => ({
  state: 'failed',
  words,
  ...(again && { again }),
});

/**
 * For a store that keeps its rows while it reads again. Only `isKnown`, a read that ended well, makes an empty list
 * empty. For rows of the local database that is the end of the first sync.
 */
export function heldRows<Row>(
  rows: readonly Row[],
  isKnown: boolean,
  failed: Read<never> | false = false,
): Read<readonly Row[]> {
  if (rows.length > 0) return there(rows);
  return failed || (isKnown ? there(rows) : READING);
}

/**
 * How a cached read stands. One that runs again, or fails then, keeps what it gave before. The site's own words come
 * before `failedWords`, unless these are made from the error.
 */
export function readOf<T>(
  query: { data: T | undefined; error: unknown; isFetching: boolean; refetch?: () => unknown },
  failedWords: string | ((error: unknown) => string),
): Read<T> {
  const { data, error, isFetching, refetch } = query;
  const hasFailed = error != null && !isFetching;
  if (!hasFailed) return data === undefined ? READING : there(data);
  const words = typeof failedWords === 'string' ? errorMessage(error, failedWords) : failedWords(error);
  const failure = { words, ...(refetch && { again: () => void refetch() }) };
  return data === undefined
    ? { state: 'failed', ...failure }
    : { state: 'there', value: data, stale: failure };
}

export const mapRead = <T, Result>(read: Read<T>, change: (value: T) => Result): Read<Result> =>
  read.state === 'there' ? { ...read, value: change(read.value) } : read;

/** What needs several reads: there once all are, and failed if one is. Another try repeats those that failed. */
export function allRead<Reads extends Readonly<Record<string, Read<unknown>>>>(
  reads: Reads,
): Read<{ [Key in keyof Reads]: Reads[Key] extends Read<infer T> ? T : never }> {
  const all = Object.entries(reads);
  const failed = all.flatMap(([, read]) => (read.state === 'failed' ? [read] : []));
  const [first] = failed;
  if (first) return failedRead(first.words, () => failed.forEach(({ again }) => again?.()));
  const values = all.flatMap(([key, read]) => (read.state === 'there' ? [[key, read.value] as const] : []));
  if (values.length < all.length) return READING;
  // oxlint-disable-next-line typescript/no-unsafe-type-assertion -- each key holds the value of its own read
  return there(Object.fromEntries(values) as never);
}

/** Stands in a select whose value or options are not known, where it would say that nothing is picked. */
export function unreadWords({ state }: Read<unknown>): string | undefined {
  if (state === 'there') return undefined;
  return state === 'reading' ? '讀取中…' : '沒有讀到';
}

/** Why the newest read failed, whether or not an earlier one is still on the screen. */
export function failureOfRead(read: Read<unknown>): ReadFailure | null {
  if (read.state === 'failed') return read;
  return (read.state === 'there' && read.stale) || null;
}

/** For whoever draws the rows, and leaves it to `ReadLine` to say why there are none. */
export const rowsOf = <Row>(read: Read<readonly Row[]>): readonly Row[] =>
  read.state === 'there' ? read.value : [];

/** For what stands in place of a list's rows and is more than words. */
export const isReadEmpty = (read: Read<readonly unknown[]>): boolean =>
  read.state === 'there' && read.value.length === 0;

/**
 * Words that say that there is nothing. React draws no object: they reach the screen through `ReadLine` or
 * `wordsForNoRows` alone, which both ask how the read stands.
 */
export interface NoneWords {
  readonly none: string;
}

/* @__NO_SIDE_EFFECTS__ */
export const noneWords = (none: string): NoneWords => ({ none });

/** The words in place of a list's rows, for menus and selects, which draw them their own way. Null where it has rows. */
export function wordsForNoRows(
  read: Read<readonly unknown[]>,
  { none }: NoneWords,
  reading = '讀取中…',
): string | null {
  if (read.state === 'reading') return reading;
  if (rowsOf(read).length > 0) return null;
  return failureOfRead(read)?.words ?? none;
}
