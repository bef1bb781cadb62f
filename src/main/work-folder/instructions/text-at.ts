import { decodeText, headOf } from '../files/text-file';
import { fileInside } from '../places/file-inside';
import type { FolderPlace } from '../places/folder-place';

const MOST_TEXT_BYTES = 4 * 1024 * 1024;

/**
 * A file's text and its real path. Null for whatever is not a readable text file inside the folder. Of a file with
 * more than `headBytes` only the start is read; without that, a file is read whole or not at all.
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
