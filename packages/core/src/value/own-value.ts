/**
 * The value that an object itself holds under a key. Use it where keys come from people or files: a plain `held[key]`
 * with the key "constructor" would find what every object inherits.
 */
export function ownValue<Value>(
  held: Readonly<Record<string, Value>> | null | undefined,
  key: string,
): Value | undefined {
  return held && Object.hasOwn(held, key) ? held[key] : undefined;
}
