import { isDeeperThan } from '../../is-deeper-than';
import { isRecord } from '../../is-record';

/** Deeper data would grow to many times its size by the indents. */
const DEEPEST_INDENT = 100;

/** All of the items, or any other data of a run, as JSON. */
export const itemsText = (items: unknown): string =>
  isDeeperThan(DEEPEST_INDENT, items) ? deepText(items) : JSON.stringify(items, null, 2);

/** `JSON.stringify` calls itself for each level, and would overflow the stack. */
function deepText(value: unknown): string {
  const written: string[] = [];
  const left: ({ value: unknown } | string)[] = [{ value }];
  while (left.length > 0) {
    const next = left.pop()!;
    if (typeof next === 'string') written.push(next);
    else if (!isRecord(next.value)) written.push(JSON.stringify(next.value) ?? 'null');
    else {
      const isList = Array.isArray(next.value);
      const inner = Object.entries(next.value).flatMap(([key, held], at) => [
        (at > 0 ? ',' : '') + (isList ? '' : `${JSON.stringify(key)}:`),
        { value: held },
      ]);
      written.push(isList ? '[' : '{');
      left.push(isList ? ']' : '}');
      for (const each of inner.toReversed()) left.push(each);
    }
  }
  return written.join('');
}
