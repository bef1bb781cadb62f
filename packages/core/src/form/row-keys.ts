/**
 * Keys for the rows of a list whose items have no id, such as texts and pictures. A row that is removed takes its key with
 * it. Equal items are counted from the end, so those that move up into its place keep their own.
 */
export function rowKeys(names: readonly string[]): string[] {
  const counts = new Map<string, number>();
  return names
    .toReversed()
    .map((name) => {
      const count = counts.get(name) ?? 0;
      counts.set(name, count + 1);
      return `${count}:${name}`;
    })
    .toReversed();
}
