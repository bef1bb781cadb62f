/** One text for the same tables in whatever order, which an effect can depend on. */
export const tableIdsKey = (tableIds: readonly string[]): string =>
  JSON.stringify([...new Set(tableIds)].toSorted());

export const tableIdsOfKey = (key: string): string[] => JSON.parse(key) as string[];
