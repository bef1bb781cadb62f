import { isRecord } from '../../value/is-record';

/** Whether a key or a value somewhere in the data contains the words, which come in lower case. */
export function holds(value: unknown, words: string): boolean {
  const has = (text: string) => text.toLowerCase().includes(words);
  // A list of what is still to be read, since data may be nested too deep for a function that calls itself.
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
