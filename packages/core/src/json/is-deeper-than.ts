import { isRecord } from '../value/is-record';

/**
 * Whether a value nests lists and objects more than `most` levels deep. It goes through them level by level, because a
 * recursive function would overflow the stack.
 */
export function isDeeperThan(most: number, value: unknown): boolean {
  let level = [value];
  for (let depth = 0; depth <= most; depth += 1) {
    level = level.filter(isRecord).flatMap((held) => Object.values(held));
    if (level.length === 0) return false;
  }
  return true;
}
