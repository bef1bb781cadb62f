import { lstat, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { type FolderPlace, passesGitFolder } from '../places/folder-place';
import type { Git } from './create-git';
import { outputOf } from './git-answer';

const INSIDE_GIT_FOLDER = ['--is-inside-git-dir'];
const HOOKS_FOLDER = ['--path-format=absolute', '--git-path', 'hooks'];

/**
 * Whether a place path leads to git's own files or its hooks. Their folders can have any name, and only git knows them.
 * Whoever may write there can have git run any program, and the settings may hold a password.
 */
export async function entersGitFolder(git: Git, place: FolderPlace, path: string): Promise<boolean> {
  if (passesGitFolder(place.relativeOf(path))) return true;
  const folder = await nearestFolder(place, path);
  const asked = ['rev-parse', ...INSIDE_GIT_FOLDER, ...HOOKS_FOLDER];
  const inside = await git.run(place, asked, { folder, ofAnyOwner: true });
  if (inside.ok && inside.value.code === 0) {
    const [isInside, hooks = ''] = outputOf(inside.value).split('\n');
    return isInside === 'true' || liesIn(hooks, path);
  }
  // Git fails where there is no repository, but also while a file that the settings include is damaged. Whoever may write
  // to that file could otherwise write to git's own ones too.
  if (inside.ok) return liesInGitFiles(place, folder);
  if (inside.reason === 'git_missing') return false;
  throw new Error(inside.message ?? 'Git did not say in time whether the path is one of its own.');
}

/** Whether a path is that of a folder or lies below it. Git writes "/" on Windows too, and some disks ignore the case. */
function liesIn(folder: string, path: string): boolean {
  const [above = '', below = ''] = [folder, path].map(
    (each) => `${each.normalize().toLowerCase().replaceAll('\\', '/')}/`,
  );
  return below.startsWith(above);
}

/** Whether the folder or one above it has what every git folder has. */
async function liesInGitFiles(place: FolderPlace, folder: string): Promise<boolean> {
  const parts = ['HEAD', 'objects', 'refs'].map((name) =>
    lstat(place.fileSystemPath(`${folder}/${name}`)).catch(() => null),
  );
  if ((await Promise.all(parts)).every((part) => part !== null)) return true;
  return dirname(folder) !== folder && liesInGitFiles(place, dirname(folder));
}

/** Returns the path itself, or the first one above it, that is an existing folder. */
async function nearestFolder(place: FolderPlace, path: string): Promise<string> {
  const status = await stat(place.fileSystemPath(path)).catch(() => null);
  return status?.isDirectory() || dirname(path) === path ? path : nearestFolder(place, dirname(path));
}
