/*
 * Reads a folder level or a single file for display, and limits how much is returned. Both
 * functions first resolve the path inside the place and pass on its refusal, then answer with
 * plain values.
 */
import { stat } from 'node:fs/promises';
import type { FolderEntry, FolderLevel, ViewedFile } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { decodeText, headOf } from '../files/text-file';
import { fileInside } from '../places/file-inside';
import { below, type FolderPlace, GIT_FOLDER } from '../places/folder-place';

export const MOST_LEVEL_ENTRIES = 1_000;
const MOST_VIEW_BYTES = 1_000_000;

/** Lists one level of the folder: first its folders, then its files. */
export async function listLevel(
  place: FolderPlace,
  relativePath: string,
): Promise<LocalFolderAnswer<FolderLevel>> {
  const level = await place.resolveInside(relativePath, { mustExist: true });
  if (!level.ok) return level;
  if (!(await stat(place.fileSystemPath(level.path))).isDirectory())
    return { ok: false, reason: 'not_a_folder' };

  const prefix = place.relativeOf(level.path);
  const folders: FolderEntry[] = [];
  const files: FolderEntry[] = [];
  // Files are listed in the order in which they are shown, so sizes are only needed for the first ones.
  let sizes = 0;
  // Only files count towards the limit. With 3 folders and 1,200 files, the first 1,000 files get
  // a size and 997 of them are shown.
  const needsStatus = (_: string, kind: FolderEntry['kind']) =>
    kind === 'file' && sizes++ < MOST_LEVEL_ENTRIES;
  for await (const { relative: name, kind, size } of place.walk(level.path, {
    recursive: false,
    needsStatus,
  })) {
    const entry = { name, path: below(prefix, name), kind };
    if (kind === 'file') files.push({ ...entry, size: size ?? 0 });
    else if (name !== GIT_FOLDER) folders.push(entry);
  }
  // The whole level is collected before it is cut, because a folder may come after many files and
  // must still be listed first.
  const all = [...folders, ...files];
  return {
    ok: true,
    value: { entries: all.slice(0, MOST_LEVEL_ENTRIES), more: all.length > MOST_LEVEL_ENTRIES },
  };
}

export async function readForViewing(
  place: FolderPlace,
  relativePath: string,
): Promise<LocalFolderAnswer<ViewedFile>> {
  const file = await fileInside(place, relativePath);
  if (!file.ok) return file;
  const { size } = file;
  if (size > MOST_VIEW_BYTES) return { ok: false, reason: 'too_large', size, most: MOST_VIEW_BYTES };
  // The read is limited as well, since a file can grow after its size was determined. Content that
  // cannot be decoded as text is answered as binary.
  const decoded = decodeText(await file.opened((opened) => headOf(opened, MOST_VIEW_BYTES)));
  return { ok: true, value: decoded ? { binary: false, ...decoded, size } : { binary: true, size } };
}
