import { LongNumber } from './long-number';
import { isRecord } from '../value/is-record';

/**
 * Whether two values would be written as the same JSON text, in which the order of keys counts. An object that is part
 * of both values is not compared, so this is quick for a large value after a small edit.
 */
export function hasSameJson(one: unknown, other: unknown, depth = 0): boolean {
  if (one === other) return true;
  if (one instanceof LongNumber && other instanceof LongNumber) return one.digits === other.digits;
  if (!isRecord(one) || !isRecord(other) || Array.isArray(one) !== Array.isArray(other)) return false;
  // Going deeper would overflow the stack. Values this deep count as different, which at worst leads to a needless
  // save.
  if (depth > DEEPEST) return false;

  const [ones, others] = [entriesOf(one), entriesOf(other)];
  return (
    ones.length === others.length &&
    ones.every(([key, value], index) => {
      const [otherKey, otherValue] = others[index]!;
      return key === otherKey && hasSameJson(value, otherValue, depth + 1);
    })
  );
}

const DEEPEST = 500;

const entriesOf = (value: Record<string, unknown>) =>
  Object.entries(value).filter(([, held]) => held !== undefined);
