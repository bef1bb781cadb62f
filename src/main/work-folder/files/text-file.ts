import { isUtf8 } from 'node:buffer';
import type { FileHandle } from 'node:fs/promises';
import { buffer } from 'node:stream/consumers';

/** Big5 is the encoding in which spreadsheet programs in Taiwan write their CSV files. */
export type TextEncoding = 'utf-8' | 'big5';

/** The number of bytes at the beginning of a file that decide whether it is text, and in which encoding. */
export const HEAD_BYTES = 8192;

/** Returns null for a binary file. A character that is cut in two at the end of `head` is not an error. */
export function textEncodingOf(head: Uint8Array): TextEncoding | null {
  if (head.includes(0)) return null;
  if (isUtf8(head)) return 'utf-8';
  return (['utf-8', 'big5'] as const).find((encoding) => isValidIn(encoding, head)) ?? null;
}

/**
 * Returns null for a binary file. An invalid sequence after the first `HEAD_BYTES` becomes U+FFFD, and a byte order
 * mark is removed. If `isWhole` is false, the bytes are only the beginning of a file, and half a character at their
 * end is dropped.
 */
export function decodeText(
  bytes: Uint8Array,
  { isWhole } = { isWhole: true },
): { encoding: TextEncoding; text: string } | null {
  const encoding = textEncodingOf(bytes.subarray(0, HEAD_BYTES));
  return encoding && { encoding, text: new TextDecoder(encoding).decode(bytes, { stream: !isWhole }) };
}

/** Reads the first bytes of a file, or all of them if it is shorter. */
export const headOf = (file: FileHandle, most = HEAD_BYTES) =>
  buffer(file.createReadStream({ start: 0, end: most - 1, autoClose: false }));

/** Decodes a file piece by piece, with the same result as `decodeText`. Throws when the signal was aborted. */
export async function* decodedPieces(file: FileHandle, encoding: TextEncoding, signal: AbortSignal) {
  const decoder = new TextDecoder(encoding);
  for await (const bytes of file.createReadStream({ start: 0, autoClose: false })) {
    signal.throwIfAborted();
    yield decoder.decode(bytes as Buffer, { stream: true });
  }
  yield decoder.decode();
}

function isValidIn(encoding: TextEncoding, head: Uint8Array): boolean {
  try {
    new TextDecoder(encoding, { fatal: true }).decode(head, { stream: true });
    return true;
  } catch {
    return false;
  }
}
