/**
 * `all` in the order of the keys `drawn`. An entry that is not drawn stays right behind the one that it stood behind,
 * so that a card which returns finds its place again.
 */
export function inDrawnOrder<Entry extends object | string>(
  drawn: readonly string[],
  all: readonly Entry[],
  keyOf: (entry: Entry) => string,
): Entry[] {
  const ordered = drawn.flatMap((key) => all.find((entry) => keyOf(entry) === key) ?? []);
  for (const [at, entry] of all.entries()) {
    if (drawn.includes(keyOf(entry))) continue;
    const before = all[at - 1];
    ordered.splice(before === undefined ? 0 : ordered.indexOf(before) + 1, 0, entry);
  }
  return ordered;
}
