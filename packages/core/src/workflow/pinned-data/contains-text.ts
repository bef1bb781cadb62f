import { isRecord } from '../../value/is-record';

/** Whether a key or a value anywhere in the data contains the text, which must be in lower case. */
export function containsText(value: unknown, words: string): boolean {
  const has = (text: string) => text.toLowerCase().includes(words);
  // A list of the remaining values, because data may be nested too deeply for a recursive function.
  const left = [value];
  while (left.length > 0) {
    const held = left.pop();
    if (!isRecord(held)) {
      if (has(String(held))) return true;
      continue;
    }
    if (!Array.isArray(held) && Object.keys(held).some(has)) return true;
    for (const inner of Object.values(held)) left.push(inner);
  }
  return false;
}
