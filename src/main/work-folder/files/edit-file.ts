import { isUtf8 } from 'node:buffer';
import { stat } from 'node:fs/promises';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import type { FolderInput } from '@velmora/core/work-folder/folder-request-kinds';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { done, failed, refused } from '../../signed-requests/request-answers';
import type { Git } from '../git/create-git';
import { fileOutsideGitFolder, type FoundFile } from '../places/file-inside';
import type { FolderPlace } from '../places/folder-place';
import { folderKind } from '../runner/folder-kind';
import { occurrencesOf, replacedAt } from './occurrences';
import { headOf } from './text-file';

const MOST_EDITED_BYTES = 10 * 1024 * 1024;
/** Replacing every occurrence multiplies the new text, which could otherwise fill the main process's memory. */
const MOST_WRITTEN_BYTES = 4 * MOST_EDITED_BYTES;

type EditInput = FolderInput<'edit_file'>;

/** Replaces a piece of text in a UTF-8 file. */
export function createEditFile(git: Git) {
  // If two edits of one file ran at the same time, both would be reported as done, but the later write would undo the
  // earlier one. The edits of a folder keep their order, but one on a disk that does not respond must not hold up the
  // others. A file may also be edited through two folders, of which one lies in the other.
  const inTurnOfFolder = createOneAfterAnother<string>();
  const inTurnOfFile = createOneAfterAnother<string>();

  async function edit(input: EditInput, place: FolderPlace, signal: AbortSignal): Promise<RequestAnswer> {
    const file = await fileOutsideGitFolder(git, place, input.path);
    if (!file.ok) return refused(file.reason);
    return inTurnOfFile(() => editFile(file, input, place, signal), place.fileSystemPath(file.path));
  }
  return folderKind('edit_file', (input, place, signal) =>
    inTurnOfFolder(() => edit(input, place, signal), place.key),
  );
}

async function editFile(
  file: FoundFile,
  input: EditInput,
  place: FolderPlace,
  signal: AbortSignal,
): Promise<RequestAnswer> {
  const versionNow = async () => {
    const { ino, size, mtimeNs } = await stat(place.fileSystemPath(file.path), { bigint: true });
    return [ino, size, mtimeNs].join();
  };
  const version = await versionNow();
  // The file may have grown since its size was checked, and the part that was not read would be lost.
  const bytes = await file.opened((opened) => headOf(opened, MOST_EDITED_BYTES + 1));
  if (bytes.length > MOST_EDITED_BYTES) return failed('too_large');
  if (!isUtf8(bytes)) return refused('not_utf8');

  const { places, oldBytes, newBytes } = await findOldText(bytes, input);
  const count = places.starts.length;
  if (count === 0) return refused('not_found_text');
  if (count > 1 && !input.replace_all) return refused('not_unique', { count });
  if (bytes.length + count * (newBytes.length - oldBytes.length) > MOST_WRITTEN_BYTES)
    return failed('too_large');

  const edited = await replacedAt(bytes, places, newBytes);
  signal.throwIfAborted();
  await place.replaceFile(file.path, edited, async () => {
    // The person or a program may have saved the file since it was read, and their text would be lost.
    if ((await versionNow()) !== version) throw new Error(CHANGED_MEANWHILE);
  });
  return done({ replaced: count });
}

export const CHANGED_MEANWHILE =
  'Somebody else changed the file just then, so nothing was edited. Read it again.';

/**
 * In UTF-8, the bytes of a character never appear inside another one, so searching the bytes finds the same as
 * searching the text.
 */
async function findOldText(bytes: Buffer, { old_text: oldText, new_text: newText }: EditInput) {
  const oldBytes = Buffer.from(oldText);
  const places = await occurrencesOf(oldBytes, bytes);
  // The agent reads lines without their line breaks, so it writes LF even for a file whose lines end in CRLF.
  const standsForCrlf =
    !oldText.includes('\r') && bytes.subarray(places.starts[0], places.ends[0]).includes('\r\n');
  const newBytes = Buffer.from(standsForCrlf ? newText.replace(/\r?\n/g, '\r\n') : newText);
  return { places, oldBytes, newBytes };
}
