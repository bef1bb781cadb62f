import type { KeptViewName } from '../kept-views';
import { keptViewKey, type CopyState } from './kept-view-store';

export interface KeptViewRefreshInput {
  /** Sorted by when they were opened, the most recent one first. */
  recent: readonly KeptViewName[];
  copies: readonly CopyState[];
  onScreen: readonly KeptViewName[];
  /** When the last read of each view began, by the view's key. */
  attempts: ReadonlyMap<string, number>;
  /** The keys of views that were opened and have not been read since. */
  openedKeys: ReadonlySet<string>;
  /** The keys of views that a screen has read again, so that their copies are out of date. */
  rereadKeys: ReadonlySet<string>;
}

export const keyOf = ({ kind, viewId }: KeptViewName): string => keptViewKey(kind, viewId);

/** Returns the view to read from the site next, or null if none has to be read. */
export function nextKeptViewRefresh(input: KeptViewRefreshInput): KeptViewName | null {
  const { recent, copies, attempts, openedKeys, rereadKeys } = input;
  const onScreen = new Set(input.onScreen.map(keyOf));
  const readAt = new Map(copies.map((copy) => [keyOf(copy), Date.parse(copy.readAt)]));

  const waiting = recent.flatMap((view) => {
    const key = keyOf(view);
    if (!openedKeys.has(key) && !rereadKeys.has(key)) return [];
    return {
      view,
      rank: openedKeys.has(key) ? 0 : onScreen.has(key) ? 1 : 2,
      lastRead: Math.max(readAt.get(key) ?? 0, attempts.get(key) ?? 0),
    };
  });
  const [next] = waiting.toSorted((one, other) => one.rank - other.rank || one.lastRead - other.lastRead);
  return next?.view ?? null;
}
