import { movedItems } from '../../drag/drag-list';
import { isPlainRecord } from '../../value/is-plain-record';
import { NO_SORT_WORD, SORT_DIRECTION_WORDS, type SortKind } from './sort-kind';
import { canSortMore, type SortDirection, type SortLine } from './sort-line';

type Lines = readonly SortLine[];

/**
 * Reads stored sort lines: each line that is still offered, in the person's order. If one entry is broken, the whole
 * list is ignored.
 */
export function sortLinesOf(kept: unknown, offers: readonly { key: string }[]): SortLine[] {
  const lines = new Map<string, SortLine>();
  if (Array.isArray(kept) && kept.every(isKeptLine)) {
    for (const { key, direction } of kept) {
      if (!lines.has(key) && offers.some((offer) => offer.key === key)) lines.set(key, { key, direction });
    }
  }
  for (const { key } of offers) if (!lines.has(key)) lines.set(key, { key, direction: null });
  return [...lines.values()];
}

const isKeptLine = (raw: unknown): raw is SortLine =>
  isPlainRecord(raw) &&
  typeof raw['key'] === 'string' &&
  [null, 'asc', 'desc'].includes(raw['direction'] as string | null);

/** A line cannot be activated once the highest number of lines is active. */
export function setSortDirection(lines: Lines, key: string, direction: SortDirection | null): SortLine[] {
  const isHeldBack = (line: SortLine) => direction && !line.direction && !canSortMore(lines);
  return lines.map((line) => (line.key === key && !isHeldBack(line) ? { key, direction } : line));
}

/** The lines after a click on a column's sort button. */
export const pressColumnLine = (lines: Lines, key: string): SortLine[] =>
  setSortDirection(lines, key, nextDirection(lines.find((line) => line.key === key)?.direction ?? null));

export function nextPressSays(direction: SortDirection | null, kind: SortKind): string {
  const next = nextDirection(direction);
  return next ? SORT_DIRECTION_WORDS[kind][next] : NO_SORT_WORD;
}

/** `to` is the index before which the line is moved, or the number of lines. */
export const moveSortLine = (lines: Lines, from: number, to: number): SortLine[] =>
  movedItems(lines, from, to) ?? [...lines];

export const clearSortLines = (lines: Lines): SortLine[] =>
  lines.map(({ key }) => ({ key, direction: null }));

export const isSameSorting = (one: Lines, other: Lines): boolean =>
  one.length === other.length &&
  one.every(
    ({ key, direction }, place) => key === other[place]!.key && direction === other[place]!.direction,
  );

function nextDirection(direction: SortDirection | null): SortDirection | null {
  if (direction === null) return 'asc';
  return direction === 'asc' ? 'desc' : null;
}
