export interface PendingRenames {
  titleOf(pageId: string): string | null;
  started(pageId: string, title: string): void;
  /** Removes the rename, unless a newer one of the same page has started since. */
  ended(pageId: string, title: string): void;
}

/** The titles that are being saved. If a page is opened again before its row has the new title, it starts with that. */
export function createPendingRenames(): PendingRenames {
  const titles = new Map<string, string>();
  return {
    titleOf: (pageId) => titles.get(pageId) ?? null,
    started: (pageId, title) => void titles.set(pageId, title),
    ended(pageId, title) {
      if (titles.get(pageId) === title) titles.delete(pageId);
    },
  };
}
