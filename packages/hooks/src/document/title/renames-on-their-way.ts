export interface RenamesOnTheirWay {
  titleOf(pageId: string): string | null;
  sent(pageId: string, title: string): void;
  /** A later rename of the same page stays. */
  answered(pageId: string, title: string): void;
}

/** Lets a page that is drawn anew start from the title it is about to have, which its row does not hold yet. */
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
