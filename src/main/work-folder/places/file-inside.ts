import { constants } from 'node:fs';
import { type FileHandle, open, stat } from 'node:fs/promises';
import type { Git } from '../git/create-git';
import { entersGitFolder } from '../git/git-folder';
import type { FolderPlace, PathRefusal } from './folder-place';

export interface FoundFile {
  readonly ok: true;
  /** The file's place path. */
  readonly path: string;
  readonly size: number;
  /** Opens the file while `read` runs. Throws if the path leads to another place than when it was checked. */
  opened<Result>(read: (file: FileHandle) => Promise<Result>): Promise<Result>;
}

type FileRefusal = PathRefusal | { ok: false; reason: 'not_a_file' };

/** Programs replace a file when they save it, so the check is repeated if the path has another file. */
const MOST_TRIES = 3;
/** The file may have been replaced with a link or a pipe. Windows has neither flag. */
const READ_PLAINLY = constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0) | (constants.O_NONBLOCK ?? 0);

/** Resolves a path that must be a regular file. Reading a pipe or a device might never end. */
export async function fileInside(place: FolderPlace, relative: string): Promise<FoundFile | FileRefusal> {
  const resolved = await place.resolveInside(relative, { mustExist: true });
  return resolved.ok ? regularFileAt(place, resolved.path) : resolved;
}

/** Like `fileInside`, for work that must not touch git's own files. */
export async function fileOutsideGitFolder(
  git: Git,
  place: FolderPlace,
  relative: string,
): Promise<FoundFile | FileRefusal | { ok: false; reason: 'git_folder' }> {
  const resolved = await place.resolveInside(relative, { mustExist: true });
  if (!resolved.ok) return resolved;
  if (await entersGitFolder(git, place, resolved.path)) return { ok: false, reason: 'git_folder' };
  return regularFileAt(place, resolved.path);
}

async function regularFileAt(place: FolderPlace, path: string): Promise<FoundFile | FileRefusal> {
  const status = await stat(place.fileSystemPath(path));
  if (!status.isFile()) return { ok: false, reason: 'not_a_file' };
  return {
    ok: true,
    path,
    size: status.size,
    async opened(read) {
      for (let tries = 0; tries < MOST_TRIES; tries++) {
        const file = await open(place.fileSystemPath(path), READ_PLAINLY);
        try {
          if ((await file.stat()).isFile() && (await place.isOpenAt(file, path))) return await read(file);
        } finally {
          await file.close();
        }
      }
      throw new Error('The file was moved while it was being opened.');
    },
  };
}
