import { errorMessage } from '../http/failure-lines';

/**
 * The state of a list or a value that comes from the site or the local database. Only in the state `loaded` may the
 * screen call it empty.
 */
export type Read<T> =
  | { state: 'reading' }
  | ({ state: 'failed' } & ReadFailure)
  /** `stale` is set when a later try to read the value again has failed, and tells why. */
  | { state: 'loaded'; value: T; stale?: ReadFailure };

export interface ReadFailure {
  words: string;
  again?: () => void;
}

export const READING: Read<never> = { state: 'reading' };

export const loadedRead = <T>(value: T): Read<T> => ({ state: 'loaded', value });

export const failedRead = (words: string, again?: () => void): Read<never> => ({
  state: 'failed',
  words,
  ...(again && { again }),
});

/**
 * For a store that keeps its rows while it reads them again. An empty list counts as read only if `isKnown` is true.
 * For rows of the local database, that is after the first sync.
 */
export function heldRows<Row>(
  rows: readonly Row[],
  isKnown: boolean,
  failed: Read<never> | false = false,
): Read<readonly Row[]> {
  if (rows.length > 0) return loadedRead(rows);
  return failed || (isKnown ? loadedRead(rows) : READING);
}

/**
 * The state of a cached query. The value that it has stays while the query runs again, and if that fails. The site's
 * own error message is shown rather than `failedWords`, unless that is a function.
 */
export function readOf<T>(
  query: { data: T | undefined; error: unknown; isFetching: boolean; refetch?: () => unknown },
  failedWords: string | ((error: unknown) => string),
): Read<T> {
  const { data, error, isFetching, refetch } = query;
  const hasFailed = error != null && !isFetching;
  if (!hasFailed) return data === undefined ? READING : loadedRead(data);
  const words = typeof failedWords === 'string' ? errorMessage(error, failedWords) : failedWords(error);
  const failure = { words, ...(refetch && { again: () => void refetch() }) };
  return data === undefined
    ? { state: 'failed', ...failure }
    : { state: 'loaded', value: data, stale: failure };
}

export const mapRead = <T, Result>(read: Read<T>, change: (value: T) => Result): Read<Result> =>
  read.state === 'loaded' ? { ...read, value: change(read.value) } : read;

/** Combines several reads: `loaded` once all of them are, `failed` if one is. Another try repeats those that failed. */
export function allRead<Reads extends Readonly<Record<string, Read<unknown>>>>(
  reads: Reads,
): Read<{ [Key in keyof Reads]: Reads[Key] extends Read<infer T> ? T : never }> {
  const all = Object.entries(reads);
  const failed = all.flatMap(([, read]) => (read.state === 'failed' ? [read] : []));
  const [first] = failed;
  if (first) return failedRead(first.words, () => failed.forEach(({ again }) => again?.()));
  const values = all.flatMap(([key, read]) => (read.state === 'loaded' ? [[key, read.value] as const] : []));
  if (values.length < all.length) return READING;
  // oxlint-disable-next-line typescript/no-unsafe-type-assertion -- each key holds the value of its own read
  return loadedRead(Object.fromEntries(values) as never);
}

/** What a select shows while its value or its options are not known, so that it does not say that nothing is picked. */
export function unreadWords({ state }: Read<unknown>): string | undefined {
  if (state === 'loaded') return undefined;
  return state === 'reading' ? '讀取中…' : '沒有讀到';
}

/** Why the newest read failed, whether or not an earlier one is still on the screen. */
export function failureOfRead(read: Read<unknown>): ReadFailure | null {
  if (read.state === 'failed') return read;
  return (read.state === 'loaded' && read.stale) || null;
}

/** The rows, or none while they are not read. `ReadLine` then tells the person why the list is blank. */
export const rowsOf = <Row>(read: Read<readonly Row[]>): readonly Row[] =>
  read.state === 'loaded' ? read.value : [];

/** Whether the list was read and is empty. For an empty state that is more than a line of text. */
export const isReadEmpty = (read: Read<readonly unknown[]>): boolean =>
  read.state === 'loaded' && read.value.length === 0;

/**
 * What a search shows until the results for the new words are read: the earlier rows, if there are any. An earlier
 * search that found nothing or failed says nothing about the new words, so it is replaced by the reading state.
 */
export const readWhileSearching = <Row>(earlier: Read<readonly Row[]>): Read<readonly Row[]> =>
  rowsOf(earlier).length > 0 ? earlier : READING;

/**
 * Words that say that there is nothing. They are wrapped in an object, which React cannot draw, so they reach the
 * screen only through `ReadLine` or `wordsForNoRows`. Both check that the list was read.
 */
export interface NoneWords {
  readonly none: string;
}

/* @__NO_SIDE_EFFECTS__ */
export const noneWords = (none: string): NoneWords => ({ none });

/** What a menu or a select shows in place of a list's rows. Null if there are rows. */
export function wordsForNoRows(
  read: Read<readonly unknown[]>,
  { none }: NoneWords,
  reading = '讀取中…',
): string | null {
  if (read.state === 'reading') return reading;
  if (rowsOf(read).length > 0) return null;
  return failureOfRead(read)?.words ?? none;
}
