import { decodeText, headOf } from '../files/text-file';
import { fileInside } from '../places/file-inside';
import type { FolderPlace } from '../places/folder-place';

const MOST_TEXT_BYTES = 4 * 1024 * 1024;

/**
 * Returns a file's text and its real path, or null if it is not a readable text file inside the folder. With
 * `headBytes`, only the beginning of a longer file is read. Without it, a file is read completely or not at all.
 */
export async function textAt(
  place: FolderPlace,
  relative: string,
  { headBytes }: { headBytes?: number } = {},
): Promise<{ path: string; text: string } | null> {
  try {
    const file = await fileInside(place, relative);
    if (!file.ok || (headBytes === undefined && file.size > MOST_TEXT_BYTES)) return null;
    const most = headBytes ?? MOST_TEXT_BYTES;
    const decoded = decodeText(await file.opened((opened) => headOf(opened, most)), {
      isWhole: file.size <= most,
    });
    return decoded && { path: file.path, text: decoded.text };
  } catch {
    return null;
  }
}
