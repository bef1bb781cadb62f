import { type BigIntStats, lstatSync, realpathSync } from 'node:fs';
import { type FileHandle, lstat, realpath } from 'node:fs/promises';
import { relative } from 'node:path';
import { isMissing, nullIfMissing } from '../../files/file-errors';

/**
 * After a path was checked and before it is opened, a folder in it can be replaced with a link to the outside. Node
 * cannot open a file relative to an open folder. So the opened file is compared with the one at the path afterwards,
 * several times, because a program that keeps replacing the folder could pass a single check by chance.
 */
const CHECKS = 8;

/** Whether an open file is the one at this real path of this computer. */
export async function isOpenAt(file: FileHandle, path: string): Promise<boolean> {
  for (let look = 0; look < CHECKS; look++) {
    if ((await realpath(path).catch(nullIfMissing)) !== path) return false;
    if (!(await isFileAt(file, path))) return false;
  }
  return true;
}

/** Whether an open file lies at this path, even if the path has links. */
export async function isFileAt(file: FileHandle, path: string): Promise<boolean> {
  const there = await lstat(path, { bigint: true }).catch(nullIfMissing);
  return there !== null && isSameFile(await file.stat({ bigint: true }), there);
}

/** Like `isOpenAt`, but synchronous, for the search worker. There must be no link between the root and the file. */
export function wasOpenedBelow(root: string, path: string, opened: BigIntStats): boolean {
  const expected = relative(root, path);
  try {
    for (let look = 0; look < CHECKS; look++) {
      // A share can have two names, so only the part after the root is compared.
      if (relative(realpathSync.native(root), realpathSync.native(path)) !== expected) return false;
      if (!isSameFile(opened, lstatSync(path, { bigint: true }))) return false;
    }
    return true;
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}

/**
 * On Windows, the disk is not compared, because it may have different numbers for an open file and for a path.
 */
const isSameFile = (one: BigIntStats, other: BigIntStats) =>
  one.ino === other.ino && (process.platform === 'win32' || one.dev === other.dev);
