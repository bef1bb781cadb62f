import { constants } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';

/**
 * Writes new content into a file that belongs to somebody else. A new file in its place would belong to this person,
 * and its owner could lose it. Returns false and writes nothing if the file belongs to this person, if they may not
 * write to it, or if the file has another hard link, which may lie in any folder.
 */
export async function writeOver(
  filePath: string,
  bytes: Uint8Array,
  {
    isOpenAt,
    before,
  }: { isOpenAt(file: FileHandle): Promise<boolean>; before: (() => Promise<void>) | undefined },
): Promise<boolean> {
  // Not needed on Windows, where a new file gets the permissions that its folder passes on.
  if (!process.getuid) return false;
  const file = await open(filePath, constants.O_RDWR | constants.O_NOFOLLOW).catch(() => null);
  if (!file) return false;
  try {
    const status = await file.stat();
    // Its owner may have put a pipe in its place, and a read of that never ends.
    if (!status.isFile() || status.uid === process.getuid() || status.nlink > 1) return false;
    if (!(await isOpenAt(file))) return false;
    const old = await file.readFile();
    await before?.();
    try {
      await replaceContent(file, bytes);
    } catch (error) {
      // The disk may be full, but the old content fits, because it was there before.
      await replaceContent(file, old);
      throw error;
    }
    return true;
  } finally {
    await file.close();
  }
}

async function replaceContent(file: FileHandle, bytes: Uint8Array): Promise<void> {
  const { bytesWritten } = await file.write(bytes, 0, bytes.length, 0);
  if (bytesWritten < bytes.length) throw new Error('The disk is full.');
  await file.truncate(bytes.length);
  await file.sync();
}
