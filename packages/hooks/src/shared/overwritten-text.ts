/** If a colleague saves a text within this time after a save from here, both count as typed at the same time. */
const SAME_TIME_MS = 60_000;

export interface OverwrittenTextWatch {
  /** Must be called before this text is saved from here. */
  beforeSave(words: string): void;
  /**
   * Must be called with each text of the site and the time at which it was saved, by the site's clock. `unsent` is the
   * text in the input if it is not saved yet, otherwise null.
   */
  afterRead(words: string, at: number, unsent: string | null): void;
}

/**
 * If two people type in the same short input at the same time, such as a title, only one of the texts can be kept. This
 * notices it in both windows. `tell` gets the lost text and the one that was kept, which may be empty.
 */
export function watchForOverwrittenText(
  stored: string,
  tell: (lost: string, kept: string) => void,
): OverwrittenTextWatch {
  const savedHere = new Set<string>();
  let siteText = stored;
  let lastSaveHere = { at: -Infinity, over: stored };

  return {
    beforeSave: (words) => void savedHere.add(words.trim()),

    afterRead(words, at, unsent) {
      // A read that began before a save from here may return the text that the save has replaced.
      const isOutdated = at <= lastSaveHere.at && words === lastSaveHere.over;
      if (words === siteText || isOutdated) return;
      const before = siteText;
      siteText = words;
      if (savedHere.has(words.trim())) {
        lastSaveHere = { at, over: before };
        return;
      }
      const wereTypedTogether =
        unsent !== null || (savedHere.has(before.trim()) && at - lastSaveHere.at <= SAME_TIME_MS);
      const [lost, kept] = unsent === null ? [before, words] : [words, unsent];
      const keptContainsLost = lost.split('\n').every((line) => kept.includes(line.trim()));
      if (wereTypedTogether && !keptContainsLost) tell(lost, kept);
    },
  };
}
