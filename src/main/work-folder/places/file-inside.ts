import { stat } from 'node:fs/promises';
import type { FolderPlace, PathRefusal } from './folder-place';

export interface FoundFile {
  readonly ok: true;
  /** The place path. */
  readonly path: string;
  /** Where the file is opened. */
  readonly filePath: string;
  readonly size: number;
}

type FileRefusal = PathRefusal | { ok: false; reason: 'not_a_file' };

/** Resolves a path that must be a regular file. Reading anything else, a pipe or a device, might never end. */
export async function fileInside(place: FolderPlace, relative: string): Promise<FoundFile | FileRefusal> {
  const resolved = await place.resolveInside(relative, { mustExist: true });
  return resolved.ok ? regularFileAt(place, resolved.path) : resolved;
}

/** Like `fileInside`, for work that must not touch git's own files. */
export async function fileOutsideGitFolder(
  place: FolderPlace,
  relative: string,
): Promise<FoundFile | FileRefusal | { ok: false; reason: 'git_folder' }> {
  const resolved = await place.resolveInside(relative, { mustExist: true });
  if (!resolved.ok) return resolved;
  if (place.entersGitFolder(resolved.path)) return { ok: false, reason: 'git_folder' };
  return regularFileAt(place, resolved.path);
}

async function regularFileAt(place: FolderPlace, path: string): Promise<FoundFile | FileRefusal> {
  const filePath = place.fileSystemPath(path);
  const status = await stat(filePath);
  return status.isFile()
    ? { ok: true, path, filePath, size: status.size }
    : { ok: false, reason: 'not_a_file' };
}
