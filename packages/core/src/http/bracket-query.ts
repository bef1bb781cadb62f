/** The parameters of a request as a query string in bracket notation, with the "?". Empty if there are none. */
export function bracketQuery(params: object): string {
  const pairs: [string, string][] = [];
  pairsOf(params, [], pairs);
  return pairs.length === 0 ? '' : `?${new URLSearchParams(pairs)}`;
}

/** Adds the pairs of a list or an object. `path` contains the keys above it. */
export function pairsOf(value: object, path: string[], pairs: [string, string][]): void {
  for (const [key, entry] of Object.entries(value) as [string, unknown][]) {
    if (entry == null) continue;
    if (path.length === 0 && Array.isArray(entry) && !entry.some(isWalked)) {
      const name = `${bare(key.trim())}[]`;
      for (const item of entry as unknown[]) if (item != null) pairs.push([name, textOf(item)]);
    } else if (isWalked(entry)) {
      pairsOf(entry, [...path, key], pairs);
    } else {
      pairs.push([nameOf([...path, key.trim()]), textOf(entry)]);
    }
  }
}

const isWalked = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !(value instanceof Date);

const nameOf = (path: string[]) =>
  path
    .map(bare)
    .map((part, place) => (place === 0 ? part : `[${part}]`))
    .join('');

/** "ids[]" and "ids" are the same parameter. */
const bare = (key: string) => (key.endsWith('[]') ? key.slice(0, -2) : key);

const textOf = (value: unknown) => (value instanceof Date ? value.toISOString() : String(value));
