import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { chown, lstat, mkdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Chromium refuses to run as root with its sandbox, so a root user starts it as nobody. */
export const NOBODY = 65534;

export const isRoot = () => process.getuid?.() === 0;

/**
 * Returns the folder for the browser's data, which lies within the program's own. If the program runs as root, the
 * browser runs as "nobody" and cannot open root's folders, so it gets one among the temporary files.
 */
export function profileFolderOf(userDataFolder: string): string {
  if (!isRoot()) return join(userDataFolder, 'stand-in-browser');
  const name = createHash('sha256').update(userDataFolder).digest('hex').slice(0, 16);
  return join(tmpdir(), `velmora-browser-${name}`);
}

/**
 * Creates the folder with access for its owner only. If the program runs as root, the folder and its first files are
 * given to the browser's user.
 */
export async function prepareProfileFolder(folder: string): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  if (isRoot()) {
    const there = await lstat(folder);
    // Another user may have created a folder or a link of this name, and it is about to get a new owner.
    if (!there.isDirectory() || ![0, NOBODY].includes(there.uid)) {
      throw new Error(`${folder} belongs to somebody else.`);
    }
    // Since an earlier start, the folder belongs to "nobody". It may contain symbolic links by now, which root must not
    // follow.
    if (there.uid === NOBODY) return;
  }

  const inside = join(folder, 'Default');
  const preferences = join(inside, 'Preferences');
  await mkdir(inside, { recursive: true });
  if (!existsSync(preferences)) await writeFile(preferences, '{"translate":{"enabled":false}}');
  if (isRoot()) for (const path of [preferences, inside, folder]) await chown(path, NOBODY, NOBODY);
}
