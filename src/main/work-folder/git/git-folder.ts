import { stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { type FolderPlace, passesGitFolder } from '../places/folder-place';
import type { Git } from './create-git';
import { outputOf } from './git-answer';

/**
 * Whether a place path leads to git's own files. Their folder can have any name, and only git knows it. Whoever may
 * write there can have git run any program, and the settings may hold a password.
 */
export async function entersGitFolder(git: Git, place: FolderPlace, path: string): Promise<boolean> {
  if (passesGitFolder(place.relativeOf(path))) return true;
  const inside = await git.run(place, ['rev-parse', '--is-inside-git-dir'], {
    folder: await nearestFolder(place, path),
    ofAnyOwner: true,
  });
  if (inside.ok) return outputOf(inside.value) === 'true';
  if (inside.reason === 'git_missing') return false;
  throw new Error(inside.message ?? 'Git did not say in time whether the path is one of its own.');
}

/** Returns the path itself, or the first one above it, that is an existing folder. */
async function nearestFolder(place: FolderPlace, path: string): Promise<string> {
  const status = await stat(place.fileSystemPath(path)).catch(() => null);
  return status?.isDirectory() || dirname(path) === path ? path : nearestFolder(place, dirname(path));
}
