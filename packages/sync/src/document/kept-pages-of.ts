export const RECENT_PAGES_KEPT = 20;
export const MOST_KEPT_MARKS = 200;

export class KeptMarkLimitReached extends Error {
  override readonly name = 'KeptMarkLimitReached';

  constructor() {
    super(`This device keeps ${MOST_KEPT_MARKS} marked pages already.`);
  }
}

export interface PageOpen {
  pageId: string;
  /** In ISO 8601 and UTC, so that sorting the texts sorts the times. */
  openedAt: string;
}

/**
 * Returns the pages whose bodies are stored on the device: every page marked 離線可用, and the most recently opened ones.
 */
export function keptPagesOf(marks: readonly string[], recent: readonly PageOpen[]) {
  const newestFirst = recent
    .toSorted((a, b) => Number(a.openedAt < b.openedAt) - Number(a.openedAt > b.openedAt))
    .map(({ pageId }) => pageId);
  return {
    keptIds: [...new Set([...marks, ...newestFirst.slice(0, RECENT_PAGES_KEPT)])],
    olderRecentIds: newestFirst.slice(RECENT_PAGES_KEPT),
  };
}
