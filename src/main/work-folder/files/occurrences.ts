import { setImmediate as nextTurn } from 'node:timers/promises';

/*
 * `indexOf` and `split` compare much of the needle again at each position of a repetitive text, so a long needle
 * could block the main process for over twenty seconds on a file of 10 MB. This search (Knuth-Morris-Pratt) reads
 * each byte once, and both functions pause regularly for other work.
 */
const BYTES_PER_TURN = 512 * 1024;
const REPLACEMENTS_PER_TURN = 16 * 1024;

const [CR, LF] = Buffer.from('\r\n');

export interface Occurrences {
  readonly starts: Uint32Array;
  readonly ends: Uint32Array;
}

/** Finds a needle, which must not be empty. Its LF also matches a CRLF, unless it has a CR. Matches do not overlap. */
export async function occurrencesOf(needle: Buffer, bytes: Buffer): Promise<Occurrences> {
  /**
   * For each index of the needle: the length of the longest beginning that is also the end of the part up to this
   * index.
   */
  const fallback = new Uint32Array(needle.length);
  function advance(matched: number, byte: number): number {
    let length = matched;
    while (length > 0 && needle[length] !== byte) length = fallback[length - 1]!;
    return needle[length] === byte ? length + 1 : 0;
  }
  for (let at = 1; at < needle.length; at++) fallback[at] = advance(fallback[at - 1]!, needle[at]!);

  const isExact = needle.includes(CR!);
  const isCrlf = (at: number) => !isExact && bytes[at] === CR && bytes[at + 1] === LF;
  const starts = new Uint32Array(Math.floor(bytes.length / needle.length));
  const ends = new Uint32Array(starts.length);
  let count = 0;
  let matched = 0;
  for (let at = 0; at < bytes.length; at++) {
    if (at % BYTES_PER_TURN === BYTES_PER_TURN - 1) await nextTurn();
    if (isCrlf(at)) continue;
    matched = advance(matched, bytes[at]!);
    if (matched < needle.length) continue;
    let start = at + 1;
    for (; matched > 0; matched--) start -= isCrlf(start - 2) ? 2 : 1;
    starts[count] = start;
    ends[count++] = at + 1;
  }
  return { starts: starts.subarray(0, count), ends: ends.subarray(0, count) };
}

/** Replaces every occurrence with `replacement`. */
export async function replacedAt(
  bytes: Buffer,
  { starts, ends }: Occurrences,
  replacement: Buffer,
): Promise<Buffer> {
  const result = Buffer.alloc(bytes.length + starts.length * replacement.length);
  let read = 0;
  let written = 0;
  for (const [index, start] of starts.entries()) {
    if (index % REPLACEMENTS_PER_TURN === REPLACEMENTS_PER_TURN - 1) await nextTurn();
    written += bytes.copy(result, written, read, start);
    written += replacement.copy(result, written);
    read = ends[index]!;
  }
  written += bytes.copy(result, written, read);
  return result.subarray(0, written);
}
