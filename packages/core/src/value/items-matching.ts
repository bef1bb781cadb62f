/** The items whose text holds the query's characters in order, whatever the letter case; the best match first. */
export function itemsMatching<Item>(
  items: readonly Item[],
  query: string,
  lookupOf: (item: Item) => string,
): Item[] {
  const pattern = query.toLowerCase();
  return items
    .flatMap((item) => {
      const score = bestRunOf(lookupOf(item).toLowerCase(), pattern, 0, 0, []);
      return score === null ? [] : [{ item, score }];
    })
    .sort((first, second) => second.score - first.score)
    .map(({ item }) => item);
}

/**
 * The best score for finding the rest of the pattern in the rest of the text, or null if it is not there. `run` holds
 * the positions found so far. In a name such as 哈哈哈哈哈哈 there are too many ways to try each of them, so this goes
 * through the text once.
 */
export function bestRunOf(
  text: string,
  pattern: string,
  textIndex: number,
  patternIndex: number,
  run: readonly number[],
): number | null {
  const wanted = pattern.slice(patternIndex);
  const { score, streak } = scoreOf(run);
  /** `best[count]` is the best score with which the first `count` wanted characters were found. */
  const best: (number | undefined)[] = [score];
  /**
   * Like `best`, but only if the last of these characters is just before `place`, so that the next one continues its
   * streak. The keys of each map are the scores of that last character.
   */
  let adjacent: (ReadonlyMap<number, number> | undefined)[] = [];
  if (run.at(-1) === textIndex - 1) adjacent = [new Map([[streak, score]])];

  for (let place = textIndex; place < text.length; place++) {
    const next: typeof adjacent = [];
    for (let count = Math.min(wanted.length, place - textIndex + 1); count > 0; count--) {
      const before = best[count - 1];
      if (before === undefined || text[place] !== wanted[count - 1]) continue;
      const scores = new Map([[1, before + 1]]);
      for (const [last, sum] of adjacent[count - 1] ?? []) scores.set(last * 2 + 1, sum + last * 2 + 1);
      best[count] = Math.max(best[count] ?? 0, ...scores.values());
      next[count] = scores;
    }
    adjacent = next;
  }
  return best[wanted.length] ?? null;
}

/** A run of adjacent characters scores 1, 3, 7, 15 and so on. After a gap the score begins at 1 again. */
function scoreOf(run: readonly number[]) {
  let streak = 0;
  let score = 0;
  run.forEach((place, index) => {
    streak = run[index - 1] === place - 1 ? streak * 2 + 1 : 1;
    score += streak;
  });
  return { score, streak };
}
