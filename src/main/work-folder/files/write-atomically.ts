import { randomUUID } from 'node:crypto';
import { type FileHandle, open, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { nullIfMissing } from '../../files/file-errors';
import { removeWhenFree, renameWhenFree } from '../../files/when-free';
import { cutAt } from './cut-at';

/** With the UUID after it, this much of any name still fits into the 255 bytes of a file name. */
const MOST_NAME_CHARACTERS = 64;

export interface AtomicWriteParts {
  /** Whether the open temporary file lies beside the file. */
  isOpenAt(file: FileHandle, temporaryName: string): Promise<boolean>;
  /** For a file whose mode this system cannot see. It is called while the temporary file is still empty. */
  copyMode?(temporaryName: string): Promise<unknown>;
}

/**
 * After this the file is the old one or the new one, whole, and has the mode it had.
 *
 * The folder may have become a link that leads elsewhere. So nothing is written unless the temporary file lies beside
 * the file, and if the folder is swapped after that, the rename finds no temporary file to move.
 */
export async function writeAtomically(
  filePath: string,
  bytes: Uint8Array,
  { isOpenAt, copyMode }: AtomicWriteParts,
): Promise<void> {
  const temporaryName = `.${cutAt(basename(filePath), MOST_NAME_CHARACTERS)}.${randomUUID()}.tmp`;
  const temporary = join(dirname(filePath), temporaryName);
  const before = await stat(filePath).catch(nullIfMissing);
  try {
    // Private from the start: the file that it replaces may be.
    const file = await open(temporary, 'wx', 0o600);
    try {
      if (!(await isOpenAt(file, temporaryName)))
        throw new Error('The folder was moved while the file was being written.');
      if (before) await copyMode?.(temporaryName);
      await file.writeFile(bytes);
      if (before && !copyMode) await file.chmod(before.mode & 0o7777);
      await file.sync();
    } finally {
      await file.close();
    }
    await renameWhenFree(temporary, filePath);
  } catch (error) {
    await removeWhenFree(temporary).catch(() => {});
    throw error;
  }
}
