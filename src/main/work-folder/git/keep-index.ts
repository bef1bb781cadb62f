import { readFile, writeFile } from 'node:fs/promises';
import { nullIfMissing } from '../../files/file-errors';
import { removeWhenFree, renameWhenFree } from '../../files/when-free';
import type { FolderPlace } from '../places/folder-place';
import { type Git, runToTheEnd } from './create-git';
import { type GitAnswer, outputOf } from './git-answer';

/**
 * Keeps a copy of what is staged, and returns the function that puts it back. Git itself could not,
 * because it writes no tree while there are unresolved conflicts.
 */
export async function keepIndex(git: Git, place: FolderPlace): Promise<GitAnswer<() => Promise<void>>> {
  const named = await runToTheEnd(git, place, ['rev-parse', '--git-path', 'index']);
  if (!named.ok) return named;
  const path = outputOf(named.value);
  const isWhole = /^([a-z]:)?\//i.test(path);
  const file = place.fileSystemPath(isWhole ? path : `${place.root}/${path}`);
  const before = await readFile(file).catch(nullIfMissing);
  return {
    ok: true,
    async value() {
      // Like git, which fails while this file exists.
      const lock = `${file}.lock`;
      await writeFile(lock, before ?? '', { flag: 'wx' });
      if (before) await renameWhenFree(lock, file);
      else await Promise.all([file, lock].map((path) => removeWhenFree(path)));
    },
  };
}
