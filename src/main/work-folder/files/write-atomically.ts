import { randomUUID } from 'node:crypto';
import { type FileHandle, open, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { nullIfMissing } from '../../files/file-errors';
import { removeWhenFree, renameWhenFree } from '../../files/when-free';
import { cutAt } from './cut-at';

/** Together with the UUID after it, this part of any name fits into the 255 bytes of a file name. */
const MOST_NAME_CHARACTERS = 64;

export interface AtomicWriteParts {
  /** Whether the open temporary file lies in the same folder as the file. */
  isOpenAt(file: FileHandle, temporaryName: string): Promise<boolean>;
  /** Called when only the last step is left, which is not taken if this throws. */
  before?: (() => Promise<void>) | undefined;
  /** Copies the file's mode if this system cannot see it. Called while the temporary file is still empty. */
  copyMode?(temporaryName: string): Promise<unknown>;
  /** Copies the file's access list, which Node cannot read, and maybe its mode. */
  copyAccessList?: ((temporary: FileHandle) => Promise<unknown>) | undefined;
}

/** The arguments with which the `cp` of Linux copies the mode and the access list of a file, but not its content. */
export const copyAccessArgs = (from: string, to: string) => [
  '--attributes-only',
  '--preserve=mode',
  '--',
  from,
  to,
];

/**
 * Returns the permissions for a file that replaces one with this mode. The setuid bit is dropped, because the old file
 * may belong to another user, who could then run a program as this user. If the new file could not get the old one's
 * group, its group is the person's usual one, to which everybody may belong. So this group gets no more permissions
 * than all others.
 */
export const keptPermissions = (mode: number, hasItsGroup: boolean) =>
  hasItsGroup ? mode & 0o777 : (mode & 0o707) | ((mode & 0o007) << 3);

/**
 * Replaces a file completely or not at all, and keeps its permissions. These are set while the temporary file is empty,
 * so that the copied setuid bit of a file of another user never belongs to a program.
 *
 * The folder may have been replaced with a link to another place. So nothing is written unless the temporary file
 * lies in the same folder as the file. If the folder is replaced after that check, the rename finds no temporary file
 * and fails.
 */
export async function writeAtomically(
  filePath: string,
  bytes: Uint8Array,
  { isOpenAt, copyMode, copyAccessList, before: beforeMove }: AtomicWriteParts,
): Promise<void> {
  const temporaryName = `.${cutAt(basename(filePath), MOST_NAME_CHARACTERS)}.${randomUUID()}.tmp`;
  const temporary = join(dirname(filePath), temporaryName);
  const before = await stat(filePath).catch(nullIfMissing);
  try {
    // Only this user has access from the beginning, because the old file may be private too.
    const file = await open(temporary, 'wx', 0o600);
    try {
      if (!(await isOpenAt(file, temporaryName)))
        throw new Error('The folder was moved while the file was being written.');
      if (before && copyMode) await copyMode(temporaryName);
      else if (before) {
        // Fails if the person is not in the group.
        const hasItsGroup = await file.chown(-1, before.gid).then(
          () => true,
          () => false,
        );
        if (hasItsGroup) await copyAccessList?.(file);
        await file.chmod(keptPermissions(before.mode, hasItsGroup));
      }
      await file.writeFile(bytes);
      await file.sync();
    } finally {
      await file.close();
    }
    await renameWhenFree(temporary, filePath, { before: beforeMove });
  } catch (error) {
    await removeWhenFree(temporary).catch(() => {});
    throw error;
  }
}
