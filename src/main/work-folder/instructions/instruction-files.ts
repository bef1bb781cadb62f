import type { FolderPlace } from '../places/folder-place';
import { textAt } from './text-at';

export interface InstructionFile {
  readonly name: string;
  readonly text: string;
  /** The number of lines of the whole file. */
  readonly lines: number;
  /** The number of the first line that was left out. */
  readonly cut_at_line: number | null;
}

/** Reads the named files, each real file only once, until one does not fit. That one is cut after a line. */
export async function readInstructionFiles(
  names: readonly string[],
  mostCharacters: number,
  place: FolderPlace,
  signal: AbortSignal,
): Promise<InstructionFile[]> {
  const files: InstructionFile[] = [];
  const realPaths = new Set<string>();
  let room = mostCharacters;
  for (const name of names) {
    signal.throwIfAborted();
    const file = await textAt(place, name);
    if (!file || realPaths.has(file.path)) continue;
    realPaths.add(file.path);

    const { text, cutAt } = cutToFit(file.text, room);
    files.push({ name, text, lines: lineCount(file.text), cut_at_line: cutAt });
    if (cutAt !== null) break;
    room -= text.length;
  }
  return files;
}

/** If only the last line break is left out, this does not count as cut. */
function cutToFit(text: string, room: number): { text: string; cutAt: number | null } {
  if (text.length <= room) return { text, cutAt: null };
  const lastBreak = text.lastIndexOf('\n', room);
  if (lastBreak < 0) return { text: '', cutAt: 1 };
  const cutAt = lastBreak === text.length - 1 ? null : lineCount(text.slice(0, lastBreak + 1)) + 1;
  return { text: text.slice(0, lastBreak), cutAt };
}

/** A line break at the very end does not start another line. */
function lineCount(text: string): number {
  let count = text === '' || text.endsWith('\n') ? 0 : 1;
  for (let at = text.indexOf('\n'); at >= 0; at = text.indexOf('\n', at + 1)) count++;
  return count;
}
