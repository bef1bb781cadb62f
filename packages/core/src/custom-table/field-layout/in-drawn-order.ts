/**
 * Sorts `all` by the order of the keys in `drawn`. An entry that is not in `drawn` stays after the one that it
 * followed, so that it has its old place when it is shown again.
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
