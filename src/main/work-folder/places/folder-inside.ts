import { stat } from 'node:fs/promises';
import type { FolderPlace, ResolvedPath } from './folder-place';

/** Resolves a path that must be a folder. A file at this path is treated as missing. */
export async function folderInside(place: FolderPlace, relative: string): Promise<ResolvedPath> {
  const resolved = await place.resolveInside(relative, { mustExist: true });
  if (!resolved.ok) return resolved;
  const isFolder = (await stat(place.fileSystemPath(resolved.path))).isDirectory();
  return isFolder ? resolved : { ok: false, reason: 'not_found' };
}
