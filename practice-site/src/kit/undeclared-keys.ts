import * as v from 'valibot';

/** The properties under which a schema of valibot has its inner schemas. A pipe has those of its first schema. */
interface AnySchema extends v.GenericSchema {
  entries?: Record<string, AnySchema>;
  wrapped?: AnySchema;
  item?: AnySchema;
  value?: AnySchema;
  options?: AnySchema[];
  getter?(value: unknown): AnySchema;
}

/** The keys of a request that its declaration does not have, with their paths. The real site may refuse them. */
export function undeclaredKeys(schema: v.GenericSchema, value: unknown, path = ''): string[] {
  const { type, entries, wrapped, item, value: each, options, getter } = schema as AnySchema;
  const inside = (inner: AnySchema, given: unknown, key: string) =>
    undeclaredKeys(inner, given, path === '' ? key : `${path}.${key}`);

  if (value === null || typeof value !== 'object' || value instanceof Blob) return [];
  if (wrapped) return undeclaredKeys(wrapped, value, path);
  if (getter) return undeclaredKeys(getter(value), value, path);
  if (type === 'intersect') {
    const lists = options!.map((option) => undeclaredKeys(option, value, path));
    return lists[0]!.filter((key) => lists.every((list) => list.includes(key)));
  }
  if (type === 'union' || type === 'variant') {
    const fitting = options!.filter((option) => v.is(option, value));
    const lists = fitting.map((option) => undeclaredKeys(option, value, path));
    return lists.toSorted((a, b) => a.length - b.length)[0] ?? [];
  }
  if (Array.isArray(value)) return item ? value.flatMap((given, at) => inside(item, given, `${at}`)) : [];
  return Object.entries(value).flatMap(([key, given]) => {
    const inner = entries ? entries[key] : each;
    if (inner) return inside(inner, given, key);
    const isUndeclared = entries !== undefined && type !== 'loose_object' && given !== undefined;
    return isUndeclared ? [path === '' ? key : `${path}.${key}`] : [];
  });
}
