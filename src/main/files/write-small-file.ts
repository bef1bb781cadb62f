import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { removeWhenFree, renameWhenFree } from './when-free';

/** The temporary path at which a small file is written until it is complete. */
export const writingPathOf = (filePath: string) => `${filePath}.writing`;

/**
 * Writes a file that only this user may read. It is replaced in one step, so that it is never incomplete. Creates its
 * folder if necessary.
 */
export async function writeSmallFile(filePath: string, content: string | Uint8Array): Promise<void> {
  const writing = writingPathOf(filePath);
  await mkdir(dirname(filePath), { recursive: true });
  // A file that is left from an interrupted write would keep its old access rights.
  await removeWhenFree(writing);
  await writeFile(writing, content, { mode: 0o600, flag: 'wx', flush: true });
  await renameWhenFree(writing, filePath);
}
