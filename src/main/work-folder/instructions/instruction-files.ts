import type { FolderPlace } from '../places/folder-place';
import { textAt } from './text-at';

export interface InstructionFile {
  readonly name: string;
  readonly text: string;
  /** Of the whole file. */
  readonly lines: number;
  /** The number of the first line that was left out. */
  readonly cut_at_line: number | null;
}

/** Puts the named files together, each real file once, until one no longer fits and is cut at a line. */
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

/** Leaving out nothing but the last line break does not count as a cut. */
function cutToFit(text: string, room: number): { text: string; cutAt: number | null } {
  if (text.length <= room) return { text, cutAt: null };
  const lastBreak = text.lastIndexOf('\n', room);
  if (lastBreak < 0) return { text: '', cutAt: 1 };
  const cutAt = lastBreak === text.length - 1 ? null : lineCount(text.slice(0, lastBreak + 1)) + 1;
  return { text: text.slice(0, lastBreak), cutAt };
}

/** A line break at the very end starts no further line. */
function lineCount(text: string): number {
  let count = text === '' || text.endsWith('\n') ? 0 : 1;
  for (let at = text.indexOf('\n'); at >= 0; at = text.indexOf('\n', at + 1)) count++;
  return count;
}
