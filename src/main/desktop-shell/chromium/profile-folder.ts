import { createHash } from 'node:crypto';
import { lstatSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isRoot, NOBODY } from './browser';

/**
 * Where the browser keeps its data: within the program's. A root user's folders are closed to nobody, as whom the
 * browser then runs, so it gets one among the temporary files.
 */
export function profileFolderOf(userDataFolder: string): string {
  if (!isRoot()) return join(userDataFolder, 'stand-in-browser');
  const name = createHash('sha256').update(userDataFolder).digest('hex').slice(0, 16);
  const folder = join(tmpdir(), `velmora-browser-${name}`);
  const there = lstatSync(folder, { throwIfNoEntry: false });
  // Anybody may put a folder or a link of this name there, and it is about to be given away.
  if (there && !(there.isDirectory() && [0, NOBODY].includes(there.uid))) {
    throw new Error(`${folder} belongs to somebody else.`);
  }
  return folder;
}
