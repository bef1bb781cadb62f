import { LongNumber } from '../json/long-number';
import { isRecord } from './is-record';

/**
 * Compares plain data (values, lists and records) in depth. The order of a record's keys does not matter, and an
 * undefined value counts as missing, because it is not sent to the site either. An empty record equals an empty list,
 * because sites may write the one as the other.
 */
export function holdsSameData(first: unknown, second: unknown): boolean {
  /**
   * Pairs of lists or records that are still to be compared. With a recursive function, deep data from outside would
   * overflow the stack, such as the input of a tool call in a message.
   */
  const left: Record<string, unknown>[] = [];
  const isSameSoFar = (one: unknown, other: unknown): boolean => {
    if (Object.is(one, other)) return true;
    if (one instanceof LongNumber && other instanceof LongNumber) return one.digits === other.digits;
    if (!isRecord(one) || !isRecord(other)) return false;
    left.push(one, other);
    return true;
  };

  let isSame = isSameSoFar(first, second);
  while (isSame && left.length > 0) {
    const other = left.pop()!;
    const one = left.pop()!;
    if (isEmpty(one) && isEmpty(other)) continue;
    if (Array.isArray(one) || Array.isArray(other)) {
      isSame =
        Array.isArray(one) &&
        Array.isArray(other) &&
        one.length === other.length &&
        one.every((entry, index) => isSameSoFar(entry, other[index]));
    } else {
      isSame = holdsSameValues(one, other, isSameSoFar);
    }
  }
  return isSame;
}

function isEmpty(data: Record<string, unknown>): boolean {
  for (const key in data) if (data[key] !== undefined) return false;
  return true;
}

/** Lists with thousands of rows are compared after each read, so this makes no list of the keys. */
function holdsSameValues(
  one: Record<string, unknown>,
  other: Record<string, unknown>,
  isSame: (value: unknown, otherValue: unknown) => boolean,
): boolean {
  let more = 0;
  for (const key in one) {
    const value = one[key];
    if (value === undefined) continue;
    more += 1;
    if (!Object.is(value, other[key]) && !(Object.hasOwn(other, key) && isSame(value, other[key])))
      return false;
  }
  for (const key in other) if (other[key] !== undefined) more -= 1;
  return more === 0;
}
