/**
 * Values on their way between a test in Chromium and its practice site in Node. The test runner carries only
 * JSON, so everything else travels as a tagged record.
 */
export type Wired =
  | string
  | number
  | boolean
  | null
  | { kind: 'undefined' }
  | { kind: 'list' | 'set'; items: Wired[] }
  | { kind: 'record' | 'map'; entries: [Wired, Wired][] }
  | { kind: 'bytes'; bytes: number[] }
  | { kind: 'date'; time: number }
  | { kind: 'pattern'; source: string; flags: string }
  | Reference;

/** A function or a promise stays where it is, and the other side reaches it by its number. */
export interface Reference {
  kind: 'function' | 'promise';
  id: number;
}

/** `keep` stores a function or promise and returns its number. Without `keep`, they are left out. */
export function toWire(value: unknown, keep?: (kept: unknown) => number): Wired {
  const wire = (inner: unknown) => toWire(inner, keep);
  const pairs = (entries: Iterable<[unknown, unknown]>) =>
    [...entries].map(([key, inner]): [Wired, Wired] => [wire(key), wire(inner)]);

  if (value === undefined) return { kind: 'undefined' };
  if (typeof value === 'function' || value instanceof Promise) {
    if (!keep) return { kind: 'undefined' };
    return { kind: value instanceof Promise ? 'promise' : 'function', id: keep(value) };
  }
  if (typeof value !== 'object' || value === null) return value as Wired;
  if (Array.isArray(value)) return { kind: 'list', items: value.map(wire) };
  if (value instanceof Set) return { kind: 'set', items: [...value].map(wire) };
  if (value instanceof Map) return { kind: 'map', entries: pairs(value) };
  if (value instanceof Uint8Array) return { kind: 'bytes', bytes: [...value] };
  if (value instanceof Date) return { kind: 'date', time: value.getTime() };
  if (value instanceof RegExp) return { kind: 'pattern', source: value.source, flags: value.flags };
  if (value instanceof Blob) return wire({ name: (value as File).name, type: value.type, size: value.size });
  if (value instanceof Headers) return { kind: 'record', entries: pairs(value) };
  return { kind: 'record', entries: pairs(Object.entries(value)) };
}

/** `resolveReference` returns a stand-in for a function or promise of the other side. */
export function fromWire(wired: Wired, resolveReference?: (reference: Reference) => unknown): unknown {
  if (typeof wired !== 'object' || wired === null) return wired;
  const read = (inner: Wired) => fromWire(inner, resolveReference);
  const pairs = (entries: [Wired, Wired][]) =>
    entries.map(([key, inner]) => [read(key), read(inner)] as const);

  switch (wired.kind) {
    case 'undefined':
      return undefined;
    case 'list':
      return wired.items.map(read);
    case 'set':
      return new Set(wired.items.map(read));
    case 'record':
      return Object.fromEntries(pairs(wired.entries));
    case 'map':
      return new Map(pairs(wired.entries));
    case 'bytes':
      return new Uint8Array(wired.bytes);
    case 'date':
      return new Date(wired.time);
    case 'pattern':
      return new RegExp(wired.source, wired.flags);
    case 'function':
    case 'promise':
      return resolveReference?.(wired);
  }
}
