/**
 * React keys for a list whose items have no id, such as texts and pictures. Equal items are numbered from the end, so
 * that the items after a removed one keep their keys.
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
