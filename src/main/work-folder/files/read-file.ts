import type { FolderInput } from '@velmora/core/work-folder/folder-request-kinds';
import { done, refused } from '../../signed-requests/request-answers';
import { fileInside } from '../places/file-inside';
import { folderKind } from '../runner/folder-kind';
import { cutAt } from './cut-at';
import { decodedPieces, headOf, textEncodingOf } from './text-file';

const MOST_COUNTED_LINES = 1_000_000;

/** Reads a text file by lines. Only the lines of the answer are kept in memory, however large the file is. */
export const READ_FILE = folderKind('read_file', async (input, place, signal) => {
  const file = await fileInside(place, input.path);
  if (!file.ok) return refused(file.reason);
  const { size } = file;
  return file.opened(async (opened) => {
    const encoding = textEncodingOf(await headOf(opened));
    if (!encoding) return done({ binary: true, size });

    // Reads one character more than is returned, to know whether a line was longer.
    const lines = linesOf(decodedPieces(opened, encoding, signal), input.most_line_characters + 1);
    const collected = await collect(lines, input);
    signal.throwIfAborted();
    return done({ binary: false, size, encoding, from_line: input.from_line, ...collected });
  });
});

async function collect(batches: AsyncIterable<string[]>, input: FolderInput<'read_file'>) {
  const lines: string[] = [];
  const cutLines: number[] = [];
  let room = input.most_characters;
  let cut = false;
  let count = 0;

  for await (const batch of batches) {
    for (const whole of batch) {
      if (++count > MOST_COUNTED_LINES) return { lines, cut_lines: cutLines, total_lines: null, cut };
      if (count < input.from_line || cut || lines.length >= input.most_lines) continue;
      const line = cutAt(whole, input.most_line_characters);
      cut = line.length > room;
      if (cut) continue;
      room -= line.length;
      lines.push(line);
      if (line.length < whole.length) cutLines.push(count);
    }
  }
  return { lines, cut_lines: cutLines, total_lines: count, cut };
}

/**
 * Yields the lines that each piece completes. A line ends with LF, CRLF or a lone CR. Of a very long line, little
 * more than the first `mostHeld` characters is kept.
 */
async function* linesOf(pieces: AsyncIterable<string>, mostHeld: number): AsyncGenerator<string[]> {
  let unfinished = '';
  let afterCarriageReturn = false;
  for await (const piece of pieces) {
    if (piece === '') continue;
    const lines = piece.slice(afterCarriageReturn && piece.startsWith('\n') ? 1 : 0).split(/\r\n|\r|\n/);
    afterCarriageReturn = piece.endsWith('\r');
    lines[0] = unfinished.length < mostHeld ? unfinished + lines[0] : unfinished;
    unfinished = lines.pop()!;
    yield lines;
  }
  if (unfinished !== '') yield [unfinished];
}
