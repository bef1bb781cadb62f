import { lstat, readlink } from 'node:fs/promises';
import { isRootedPath } from '@velmora/core/work-folder/argument-readers';
import { below, type FolderPlace, SKIPPED_FOLDERS } from '../places/folder-place';

/** Links in these folders do no harm, because git writes no text there that a repository can choose. */
const SAFE_FOLDERS = ['annex', 'hooks', 'info', 'lfs', 'modules', 'objects'];
const HEAD = /^(refs\/.*\/)?HEAD$/;

/**
 * Git replaces a link named `HEAD` and does not write through it. But it reads through it: with a link to another
 * repository, that one's last commit would become a branch of this one.
 */
async function isHarmlessHead(place: FolderPlace, path: string, absolute: string): Promise<boolean> {
  if (!HEAD.test(path)) return false;
  const target = await readlink(place.fileSystemPath(absolute)).catch(() => '/');
  return !isRootedPath(target) && !target.split(/[/\\]/).includes('..');
}

/** Windows lists the files of a synced folder, such as OneDrive's, like links. */
async function isRealLink(place: FolderPlace, path: string): Promise<boolean> {
  const isInWsl = place.fileSystemPath(path) !== path;
  return isInWsl || (await lstat(path)).isSymbolicLink();
}

/**
 * Returns a link among the files that git writes in its folder, or null if there is none. In a folder that somebody
 * sent, `logs/HEAD` can be a link to the person's `.bashrc`. The next switch would append a line to it in which a
 * branch's name is a command. Throws if a folder cannot be read, because git may still write to a file in it.
 */
export async function linkInGitFolder(place: FolderPlace, gitFolder: string): Promise<string | null> {
  async function linkBelow(prefix: string, recursive: boolean): Promise<string | null> {
    const folders: string[] = [];
    for await (const { relative, absolute, kind, link } of place.walk(
      prefix === '' ? gitFolder : below(gitFolder, prefix),
      {
        recursive,
        namesOnly: true,
        complete: true,
      },
    )) {
      const path = below(prefix, relative);
      const mayMatter = link && !SAFE_FOLDERS.includes(path) && (await isRealLink(place, absolute));
      if (mayMatter && !(await isHarmlessHead(place, path, absolute))) return path;
      // A walk does not enter the `SKIPPED_FOLDERS` by itself.
      const isSkipped = SKIPPED_FOLDERS.includes(relative.slice(relative.lastIndexOf('/') + 1));
      if (kind === 'folder' && !SAFE_FOLDERS.includes(path) && (!recursive || isSkipped)) folders.push(path);
    }
    const found = await Promise.all(folders.map((path) => linkBelow(path, true)));
    return found.find((path) => path !== null) ?? null;
  }
  return linkBelow('', false);
}
