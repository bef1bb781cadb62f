import { isRecord } from './is-record';

/**
 * Compares plain data (values, lists and records) in depth. The order of a record's keys does not matter, and an
 * undefined value counts as missing, because it is not sent to the site either.
 */
export function holdsSameData(first: unknown, second: unknown): boolean {
  /**
   * Pairs of lists or records that are still to be compared. With a recursive function, deep data from outside would
   * overflow the stack, such as the input of a tool call in a message.
   */
  const left: Record<string, unknown>[] = [];
  const isSameSoFar = (one: unknown, other: unknown): boolean => {
    if (Object.is(one, other)) return true;
    if (!isRecord(one) || !isRecord(other)) return false;
    left.push(one, other);
    return true;
  };

  let isSame = isSameSoFar(first, second);
  while (isSame && left.length > 0) {
    const other = left.pop()!;
    const one = left.pop()!;
    if (Array.isArray(one) || Array.isArray(other)) {
      isSame =
        Array.isArray(one) &&
        Array.isArray(other) &&
        one.length === other.length &&
        one.every((entry, index) => isSameSoFar(entry, other[index]));
    } else {
      const keys = definedKeys(one);
      isSame =
        keys.length === definedKeys(other).length &&
        keys.every((key) => Object.hasOwn(other, key) && isSameSoFar(one[key], other[key]));
    }
  }
  return isSame;
}

const definedKeys = (record: Record<string, unknown>) =>
  Object.keys(record).filter((key) => record[key] !== undefined);
