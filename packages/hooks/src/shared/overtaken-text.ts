/** If a colleague saves a text within this time after a save from here, both count as typed at the same time. */
const SAME_MOMENT_MS = 60_000;

export interface OvertakenText {
  /** Must be called before this text is saved from here. */
  sending(words: string): void;
  /**
   * Must be called with each text of the site and the time at which it was saved, by the site's clock. `unsent` is the
   * text in the input if it is not saved yet, otherwise null.
   */
  arrived(words: string, at: number, unsent: string | null): void;
}

/**
 * If two people type in the same short input at the same time, such as a title, only one of the texts can be kept. This
 * notices it in both windows. `tell` gets the lost text and the one that was kept, which may be empty.
 */
export function watchForOvertaken(stored: string, tell: (lost: string, kept: string) => void): OvertakenText {
  const sentHere = new Set<string>();
  let atSite = stored;
  let saved = { at: -Infinity, over: stored };

  return {
    sending: (words) => void sentHere.add(words.trim()),

    arrived(words, at, unsent) {
      // A read that began before a save from here may return the text that the save has replaced.
      const isOld = at <= saved.at && words === saved.over;
      if (words === atSite || isOld) return;
      const before = atSite;
      atSite = words;
      if (sentHere.has(words.trim())) {
        saved = { at, over: before };
        return;
      }
      const isAtOnce = unsent !== null || (sentHere.has(before.trim()) && at - saved.at <= SAME_MOMENT_MS);
      const [lost, kept] = unsent === null ? [before, words] : [words, unsent];
      const isAllThere = lost.split('\n').every((line) => kept.includes(line.trim()));
      if (isAtOnce && !isAllThere) tell(lost, kept);
    },
  };
}
