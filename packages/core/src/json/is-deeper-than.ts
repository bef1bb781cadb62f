import { isRecord } from '../value/is-record';

/** Whether a value nests lists and objects deeper than that. It goes level by level, since a function that calls itself would overflow the stack. */
export function isDeeperThan(most: number, value: unknown): boolean {
  let level = [value];
  for (let depth = 0; depth <= most; depth += 1) {
    level = level.filter(isRecord).flatMap((held) => Object.values(held));
    if (level.length === 0) return false;
  }
  return true;
}
