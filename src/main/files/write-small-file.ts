import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { removeWhenFree, renameWhenFree } from './when-free';

/** Where a small file lies until it is whole. */
export const writingPathOf = (filePath: string) => `${filePath}.writing`;

/** Writes a file that only this user may read, and moves it into its place whole. Makes its folder when missing. */
export async function writeSmallFile(filePath: string, content: string | Uint8Array): Promise<void> {
  const writing = writingPathOf(filePath);
  await mkdir(dirname(filePath), { recursive: true });
  // A file left over from a write that stopped halfway would keep its own mode.
  await removeWhenFree(writing);
  await writeFile(writing, content, { mode: 0o600, flag: 'wx', flush: true });
  await renameWhenFree(writing, filePath);
}
