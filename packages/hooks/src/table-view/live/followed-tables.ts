import { useEffect } from 'react';

export interface FollowedTables<Source> {
  /** Begins what is new, and ends what is gone. On another source, or without one, all ends first. */
  follow(tableIds: readonly string[], source: Source | null): void;
  stopAll(): void;
}

/** Follows each table that a screen shows. `start` begins with one of them, and returns the function that ends it. */
export function createFollowedTables<Source>(
  start: (tableId: string, source: Source) => () => void,
): FollowedTables<Source> {
  const stops = new Map<string, () => void>();
  let followedSource: Source | null = null;

  const letGo = (isLeft: (tableId: string) => boolean) => {
    for (const [tableId, stop] of stops) {
      if (!isLeft(tableId)) continue;
      stops.delete(tableId);
      stop();
    }
  };

  return {
    follow(tableIds, source) {
      letGo((tableId) => source !== followedSource || !tableIds.includes(tableId));
      followedSource = source;
      if (!source) return;
      for (const tableId of tableIds) if (!stops.has(tableId)) stops.set(tableId, start(tableId, source));
    },
    stopAll: () => letGo(() => true),
  };
}

/** Follows them for as long as the screen is drawn. */
export function useFollowedTables<Source>(
  { follow, stopAll }: FollowedTables<Source>,
  tableIds: readonly string[],
  source: Source | null,
): void {
  // The same for the same tables in whatever order.
  const key = JSON.stringify([...new Set(tableIds)].toSorted());
  useEffect(() => follow(JSON.parse(key) as string[], source), [follow, key, source]);
  useEffect(() => stopAll, [stopAll]);
}
