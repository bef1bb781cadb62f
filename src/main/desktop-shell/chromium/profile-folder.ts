import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { chown, lstat, mkdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Chromium refuses to run as root with its sandbox, so a root user starts it as nobody. */
export const NOBODY = 65534;

export const isRoot = () => process.getuid?.() === 0;

/**
 * Where the browser keeps its data: within the program's. A root user's folders are closed to nobody, as whom the
 * browser then runs, so it gets one among the temporary files.
 */
export function profileFolderOf(userDataFolder: string): string {
  if (!isRoot()) return join(userDataFolder, 'stand-in-browser');
  const name = createHash('sha256').update(userDataFolder).digest('hex').slice(0, 16);
  return join(tmpdir(), `velmora-browser-${name}`);
}

/** Makes the folder, closed to other users. A root user gives it to the browser, with its first files in it. */
export async function prepareProfileFolder(folder: string): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  if (isRoot()) {
    const there = await lstat(folder);
    // Anybody may have put a folder or a link of this name there, and it is about to be given away.
    if (!there.isDirectory() || ![0, NOBODY].includes(there.uid)) {
      throw new Error(`${folder} belongs to somebody else.`);
    }
    // Given away at an earlier start. There may be links in it by now, and root must not follow them.
    if (there.uid === NOBODY) return;
  }

  const inside = join(folder, 'Default');
  const preferences = join(inside, 'Preferences');
  await mkdir(inside, { recursive: true });
  if (!existsSync(preferences)) await writeFile(preferences, '{"translate":{"enabled":false}}');
  if (isRoot()) for (const path of [preferences, inside, folder]) await chown(path, NOBODY, NOBODY);
}
