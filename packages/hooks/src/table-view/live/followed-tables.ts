import { useEffect } from 'react';

export interface FollowedTables<Source> {
  /**
   * Starts following the tables that are new in `tableIds`, and stops following those that are missing. If `source`
   * changes or is null, all are stopped first.
   */
  follow(tableIds: readonly string[], source: Source | null): void;
  stopAll(): void;
}

/**
 * Follows each table that a screen shows. `start` begins to follow one table, and returns the function that stops it.
 */
export function createFollowedTables<Source>(
  start: (tableId: string, source: Source) => () => void,
): FollowedTables<Source> {
  const stops = new Map<string, () => void>();
  let followedSource: Source | null = null;

  const stopWhere = (isUnwanted: (tableId: string) => boolean) => {
    for (const [tableId, stop] of stops) {
      if (!isUnwanted(tableId)) continue;
      stops.delete(tableId);
      stop();
    }
  };

  return {
    follow(tableIds, source) {
      stopWhere((tableId) => source !== followedSource || !tableIds.includes(tableId));
      followedSource = source;
      if (!source) return;
      for (const tableId of tableIds) if (!stops.has(tableId)) stops.set(tableId, start(tableId, source));
    },
    stopAll: () => stopWhere(() => true),
  };
}

/** Follows the tables while the component is mounted. */
export function useFollowedTables<Source>(
  { follow, stopAll }: FollowedTables<Source>,
  tableIds: readonly string[],
  source: Source | null,
): void {
  // The key does not depend on the order of the tables.
  const key = JSON.stringify([...new Set(tableIds)].toSorted());
  useEffect(() => follow(JSON.parse(key) as string[], source), [follow, key, source]);
  useEffect(() => stopAll, [stopAll]);
}
