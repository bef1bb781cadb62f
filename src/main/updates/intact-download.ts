import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';
import type { UpdateDownload } from './self-updater';

/** Whether a downloaded installer is, byte for byte, the one that the feed names. */
export async function isIntact({ file, sha512 }: UpdateDownload): Promise<boolean> {
  const hash = createHash('sha512');
  await pipeline(createReadStream(file), hash);
  return hash.digest('base64') === sha512;
}
