import type { KeptViewName } from '../kept-views';
import { keptViewKey, type CopyState } from './kept-view-store';

const COPY_LIFETIME_MS = 30 * 24 * 60 * 60 * 1000;

export interface KeptViewRefreshInput {
  /** Sorted by when they were opened, the most recent one first. */
  recent: readonly KeptViewName[];
  copies: readonly CopyState[];
  now: number;
  onScreen: readonly KeptViewName[];
  /** When the last read of each view began, by the view's key. */
  attempts: ReadonlyMap<string, number>;
  /** The keys of views that were opened. */
  openedKeys: ReadonlySet<string>;
  /** The keys of views that a screen has read again. */
  rereadKeys: ReadonlySet<string>;
}

export const keyOf = ({ kind, viewId }: KeptViewName): string => keptViewKey(kind, viewId);

/** Returns which view to read from the site next, and which copies are too old to be shown. */
export function nextKeptViewRefresh(input: KeptViewRefreshInput): {
  read: KeptViewName | null;
  expired: KeptViewName[];
} {
  const { recent, copies, now, attempts, openedKeys, rereadKeys } = input;
  const onScreen = new Set(input.onScreen.map(keyOf));
  const expired: KeptViewName[] = [];
  const readAt = new Map<string, number>();
  for (const { kind, viewId, readAt: at } of copies) {
    if (now - Date.parse(at) > COPY_LIFETIME_MS) expired.push({ kind, viewId });
    else readAt.set(keptViewKey(kind, viewId), Date.parse(at));
  }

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
  return { read: next?.view ?? null, expired };
}
