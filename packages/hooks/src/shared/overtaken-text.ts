/** How long after a save from here a colleague's counts as typed at the same moment. */
const SAME_MOMENT_MS = 60_000;

export interface OvertakenText {
  /** Call it before these words go out from here. */
  sending(words: string): void;
  /** The site holds these words from here since `at`, in its own time. */
  saved(words: string, at: number): void;
  /** The site's text as it is now. `unsent` are the words in the box that the site does not hold yet, if any. */
  arrived(words: string, at: number, unsent: string | null): void;
}

/**
 * Of two texts that are typed at once in one short box, such as a title, only one can stay. This notices it in both
 * windows, and hands `tell` the words that went and those that stay.
 */
export function watchForOvertaken(stored: string, tell: (lost: string, kept: string) => void): OvertakenText {
  const sentHere = new Set<string>();
  let atSite = stored;
  /** What the last save from here replaced. A read that began before it may still bring that. */
  let replaced = stored;
  let savedAt = -Infinity;

  return {
    sending: (words) => void sentHere.add(words.trim()),

    saved(words, at) {
      if (words !== atSite) replaced = atSite;
      atSite = words;
      savedAt = at;
    },

    arrived(words, at, unsent) {
      if (words === atSite || (at <= savedAt && words === replaced)) return;
      const before = atSite;
      atSite = words;
      if (sentHere.has(words.trim())) return;
      const isAtOnce = unsent !== null || (sentHere.has(before.trim()) && at - savedAt <= SAME_MOMENT_MS);
      const [lost, kept] = unsent === null ? [before, words] : [words, unsent];
      const isAllThere = lost.split('\n').every((line) => kept.includes(line.trim()));
      if (isAtOnce && kept.trim() && !isAllThere) tell(lost, kept);
    },
  };
}
