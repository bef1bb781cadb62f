export interface RenamesOnTheirWay {
  titleOf(pageId: string): string | null;
  sent(pageId: string, title: string): void;
  /** Keeps a newer rename of the same page. */
  answered(pageId: string, title: string): void;
}

/** The titles that are being saved. If a page is opened again before its row has the new title, it starts with that. */
export function createRenamesOnTheirWay(): RenamesOnTheirWay {
  const titles = new Map<string, string>();
  return {
    titleOf: (pageId) => titles.get(pageId) ?? null,
    sent: (pageId, title) => void titles.set(pageId, title),
    answered(pageId, title) {
      if (titles.get(pageId) === title) titles.delete(pageId);
    },
  };
}
