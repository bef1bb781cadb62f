type Fields = Record<string, unknown>;

/** Parses the pairs of a query or form: `a[]=1&a[]=2&b[0][c]=3` becomes `{ a: ['1', '2'], b: [{ c: '3' }] }`. */
export function unfoldBrackets(pairs: Iterable<[string, unknown]>): Fields {
  // Maps, so that a name like "__proto__" is a key as any other.
  const root = new Map<string, unknown>();
  for (const [name, value] of pairs) {
    const keys = keysOf(name);
    let level = root;
    for (const [depth, given] of keys.entries()) {
      const key = given === '' ? String(level.size) : given;
      if (depth === keys.length - 1) level.set(key, value);
      else if (!(level.get(key) instanceof Map)) level.set(key, new Map());
      level = level.get(key) as typeof root;
    }
  }
  return fieldsOf(root);
}

function keysOf(name: string): string[] {
  const [, first, brackets] = /^([^[]+)((?:\[[^\]]*\])+)$/.exec(name) ?? [];
  return first && brackets ? [first, ...brackets.slice(1, -1).split('][')] : [name];
}

const fieldsOf = (level: Map<string, unknown>): Fields =>
  Object.fromEntries([...level].map(([key, value]) => [key, plain(value)]));

function plain(value: unknown): unknown {
  if (!(value instanceof Map)) return value;
  const level = value as Map<string, unknown>;
  const isList = [...level.keys()].every((key, index) => key === String(index));
  return isList ? [...level.values()].map(plain) : fieldsOf(level);
}
