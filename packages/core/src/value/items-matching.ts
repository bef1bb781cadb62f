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
 * the positions found so far. It is changed during the search, and restored at the end.
 */
export function bestRunOf(
  text: string,
  pattern: string,
  textIndex: number,
  patternIndex: number,
  run: number[],
): number | null {
  if (patternIndex === pattern.length) return scoreOf(run);
  if (text.length - textIndex < pattern.length - patternIndex) return null;

  const wanted = pattern[patternIndex]!;
  let best: number | null = null;
  for (let place = text.indexOf(wanted, textIndex); place >= 0; place = text.indexOf(wanted, place + 1)) {
    run.push(place);
    const score = bestRunOf(text, pattern, place + 1, patternIndex + 1, run);
    run.pop();
    // Starting later would leave even less text to search.
    if (score === null) break;
    if (best === null || score > best) best = score;
  }
  return best;
}

/** A run of adjacent characters scores 1, 3, 7, 15 and so on. After a gap the score begins at 1 again. */
function scoreOf(run: readonly number[]): number {
  let streak = 0;
  let score = 0;
  run.forEach((place, index) => {
    streak = run[index - 1] === place - 1 ? streak * 2 + 1 : 1;
    score += streak;
  });
  return score;
}
