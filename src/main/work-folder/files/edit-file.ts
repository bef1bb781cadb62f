import { readFile } from 'node:fs/promises';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import type { FolderInput } from '@velmora/core/work-folder/folder-request-kinds';
import { createInTurn } from '../../in-turn';
import { done, failed, refused } from '../../signed-requests/request-answers';
import { fileOutsideGitFolder } from '../places/file-inside';
import type { FolderPlace } from '../places/folder-place';
import { folderKind } from '../runner/folder-kind';
import { utf8TextOf } from './text-file';

const MOST_EDITED_BYTES = 10 * 1024 * 1024;
/** Replacing every occurrence multiplies the new text, which could otherwise fill the main process's memory. */
const MOST_WRITTEN_CHARACTERS = 4 * MOST_EDITED_BYTES;

type EditInput = FolderInput<'edit_file'>;

/** Replaces a piece of text in a UTF-8 file. */
export function createEditFile() {
  // Two edits of one file side by side would both answer "done", and the later write would undo the earlier.
  const inTurn = createInTurn();
  return folderKind('edit_file', (input, place, signal) => inTurn(() => editFile(input, place, signal)));
}

async function editFile(input: EditInput, place: FolderPlace, signal: AbortSignal): Promise<RequestAnswer> {
  const file = await fileOutsideGitFolder(place, input.path);
  if (!file.ok) return refused(file.reason);
  if (file.size > MOST_EDITED_BYTES) return failed('too_large');
  const text = utf8TextOf(await readFile(file.filePath));
  if (text === null) return refused('not_utf8');

  const { oldText, newText } = withLineBreaksOf(text, input);
  const between = text.split(oldText);
  const count = between.length - 1;
  if (count === 0) return refused('not_found_text');
  if (count > 1 && !input.replace_all) return refused('not_unique', { count });
  if (text.length + count * (newText.length - oldText.length) > MOST_WRITTEN_CHARACTERS)
    return failed('too_large');

  signal.throwIfAborted();
  await place.replaceFile(file.path, Buffer.from(between.join(newText)));
  return done({ replaced: count });
}

/** The agent reads lines without their breaks, so it writes LF also for a file whose lines end in CRLF. */
function withLineBreaksOf(text: string, { old_text: oldText, new_text: newText }: EditInput) {
  if (text.includes(oldText) || !text.includes('\r\n') || !oldText.includes('\n'))
    return { oldText, newText };
  const withCrLf = (piece: string) => piece.replace(/\r?\n/g, '\r\n');
  return { oldText: withCrLf(oldText), newText: withCrLf(newText) };
}
