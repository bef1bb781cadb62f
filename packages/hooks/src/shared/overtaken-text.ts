/** How long after a save from here a colleague's counts as typed at the same moment. */
const SAME_MOMENT_MS = 60_000;

export interface OvertakenText {
  /** Call it before these words go out from here. */
  sending(words: string): void;
  /**
   * The site held these words at that time, in its own clock. `unsent` are the words in the box that it does not hold
   * yet, if any.
   */
  arrived(words: string, at: number, unsent: string | null): void;
}

/**
 * Of two texts that are typed at once in one short box, such as a title, only one can stay. This notices it in both
 * windows, and hands `tell` the words that went and those that stay.
 */
export function watchForOvertaken(stored: string, tell: (lost: string, kept: string) => void): OvertakenText {
  const sentHere = new Set<string>();
  let atSite = stored;
  let saved = { at: -Infinity, over: stored };

  return {
    sending: (words) => void sentHere.add(words.trim()),

    arrived(words, at, unsent) {
      // A read that began before a save from here may still bring what that replaced.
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
      if (isAtOnce && kept.trim() && !isAllThere) tell(lost, kept);
    },
  };
}
