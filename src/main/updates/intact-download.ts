import { createHash } from 'node:crypto';
import { closeSync, createReadStream, openSync, readSync } from 'node:fs';
import { pipeline } from 'node:stream/promises';
import type { UpdateDownload } from './self-updater';

/** Whether a downloaded installer is, byte for byte, the one that the feed names. */
export async function isIntact({ file, sha512 }: UpdateDownload): Promise<boolean> {
  const hash = createHash('sha512');
  await pipeline(createReadStream(file), hash);
  return hash.digest('base64') === sha512;
}

const PIECE_BYTES = 4 * 1024 * 1024;

/** Like `isIntact`, but synchronous, so that no other program can replace the file between this check and its start. */
export function isStillIntact({ file, sha512 }: UpdateDownload): boolean {
  try {
    const hash = createHash('sha512');
    const piece = Buffer.allocUnsafe(PIECE_BYTES);
    const opened = openSync(file, 'r');
    try {
      for (let read = 1; read > 0;) {
        read = readSync(opened, piece);
        hash.update(piece.subarray(0, read));
      }
    } finally {
      closeSync(opened);
    }
    return hash.digest('base64') === sha512;
  } catch {
    return false;
  }
}
