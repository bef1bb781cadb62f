import { type BigIntStats, lstatSync, realpathSync } from 'node:fs';
import { type FileHandle, lstat, realpath } from 'node:fs/promises';
import { relative } from 'node:path';
import { isMissing, nullIfMissing } from '../../files/file-errors';

/**
 * Between the check of a path and its opening, a folder on the way can become a link that leads out. No call of Node
 * opens a file below an open folder, so what was opened is compared with what lies at the path afterwards. A program
 * that swaps the folder to and fro would pass one look by chance, but never all of them.
 */
const LOOKS = 8;

/** Whether an open file is the one at this real path of this computer. */
export async function isOpenAt(file: FileHandle, path: string): Promise<boolean> {
  for (let look = 0; look < LOOKS; look++) {
    if ((await realpath(path).catch(nullIfMissing)) !== path) return false;
    if (!(await isFileAt(file, path))) return false;
  }
  return true;
}

/** Whether an open file lies at this path, whatever folders and links lead there. */
export async function isFileAt(file: FileHandle, path: string): Promise<boolean> {
  const there = await lstat(path, { bigint: true }).catch(nullIfMissing);
  return there !== null && isSameFile(await file.stat({ bigint: true }), there);
}

/** `isOpenAt` for the search worker, which may block. No link may lead from the root to the path. */
export function wasOpenedBelow(root: string, path: string, opened: BigIntStats): boolean {
  const expected = relative(root, path);
  try {
    for (let look = 0; look < LOOKS; look++) {
      // A share can have two names, so only what comes below the root is compared.
      if (relative(realpathSync.native(root), realpathSync.native(path)) !== expected) return false;
      if (!isSameFile(opened, lstatSync(path, { bigint: true }))) return false;
    }
    return true;
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}

/** Windows may name a disk differently for an open file and for a path. */
const isSameFile = (one: BigIntStats, other: BigIntStats) =>
  one.ino === other.ino && (process.platform === 'win32' || one.dev === other.dev);
