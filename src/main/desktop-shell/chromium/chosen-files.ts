import { chmod, chown, constants, copyFile, mkdtemp, open, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { isRoot, NOBODY } from './profile-folder';

/**
 * If the program runs as root, the browser runs as "nobody" and cannot read root's files. So it gets copies, which last
 * as long as the program: a page reads a chosen file only when it uploads it.
 */
export function createChosenFiles() {
  const folders: string[] = [];

  return {
    /** Returns a path at which the browser can read the file. Rejects if this user cannot read it. */
    async openToBrowser(path: string): Promise<string> {
      const file = await open(path);
      try {
        if (!(await file.stat()).isFile()) throw new Error(`${path} is no file.`);
      } finally {
        await file.close();
      }
      if (!isRoot()) return path;

      const folder = await mkdtemp(join(tmpdir(), 'velmora-chosen-'));
      folders.push(folder);
      const copy = join(folder, basename(path));
      await copyFile(path, copy, constants.COPYFILE_FICLONE);
      await chmod(copy, 0o400);
      for (const given of [copy, folder]) await chown(given, NOBODY, NOBODY);
      return copy;
    },
    async end(): Promise<void> {
      for (const folder of folders.splice(0)) await rm(folder, { recursive: true, force: true });
    },
  };
}
