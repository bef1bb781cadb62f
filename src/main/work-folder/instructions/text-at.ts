import { decodeText, headOf } from '../files/text-file';
import { fileInside } from '../places/file-inside';
import type { FolderPlace } from '../places/folder-place';

const MOST_TEXT_BYTES = 4 * 1024 * 1024;

/** A file's whole text and its real path. Null for whatever is not a readable text file inside the folder. */
export async function textAt(
  place: FolderPlace,
  relative: string,
): Promise<{ path: string; text: string } | null> {
  try {
    const file = await fileInside(place, relative);
    if (!file.ok || file.size > MOST_TEXT_BYTES) return null;
    const decoded = decodeText(await file.opened((opened) => headOf(opened, MOST_TEXT_BYTES)));
    return decoded && { path: file.path, text: decoded.text };
  } catch {
    return null;
  }
}
