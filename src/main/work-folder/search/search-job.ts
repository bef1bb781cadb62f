import { type BigIntStats, closeSync, constants, fstatSync, openSync, readSync } from 'node:fs';
import { decodeText } from '../files/text-file';
import { wasOpenedBelow } from '../places/is-open-at';
import { lineTest, type MatchedLine, matchLines, type SearchQuery } from './match-lines';

/** Larger files are not searched. */
export const MOST_SEARCHED_BYTES = 1024 * 1024;

export interface SearchFile {
  /** The path at which the file is opened. */
  readonly absolute: string;
  /** The path relative to the Work Folder. */
  readonly relative: string;
}

export interface SearchJob {
  /** The path of the Work Folder. A file outside it is never reported as a match. */
  readonly root: string;
  readonly files: readonly SearchFile[];
  readonly query: SearchQuery;
  readonly mostMatches: number;
  readonly mostCharacters: number;
}

export interface Match extends MatchedLine {
  readonly path: string;
}

export type SearchWorkerMessage =
  | { type: 'found'; match: Match }
  | { type: 'done' }
  | { type: 'failed'; message: string };

/** Blocks its thread until the job is done, so it must only run in the search worker. */
export function matchFiles(job: SearchJob, found: (match: Match) => void): void {
  const test = lineTest(job.query);
  const room = Buffer.allocUnsafe(MOST_SEARCHED_BYTES);
  let left = job.mostMatches;
  for (const { absolute, relative } of job.files) {
    if (left <= 0) return;
    const read = readInto(room, absolute);
    if (!read) continue;
    const text = decodeText(read.bytes)?.text;
    // Most files do not contain the text at all, and testing the whole file once is faster than testing each line.
    if (typeof text !== 'string' || (!job.query.regex && !test(text))) continue;
    const matches = matchLines(text, test, left, job.mostCharacters);
    // Since the files were listed, a folder in the path may have been replaced with a link to the outside.
    if (matches.length === 0 || !wasOpenedBelow(job.root, absolute, read.status)) continue;
    for (const match of matches) found({ path: relative, ...match });
    left -= matches.length;
  }
}

/** Returns null for a file that cannot be read or is too large. */
function readInto(room: Buffer, filePath: string): { bytes: Buffer; status: BigIntStats } | null {
  let file: number | undefined;
  try {
    // Since the files were listed, the file may have been replaced with a link or a pipe.
    file = openSync(filePath, constants.O_RDONLY | constants.O_NOFOLLOW | constants.O_NONBLOCK);
    const status = fstatSync(file, { bigint: true });
    const size = Number(status.size);
    if (!status.isFile() || size > room.length) return null;
    let filled = 0;
    while (filled < size) {
      const bytesRead = readSync(file, room, filled, size - filled, filled);
      if (bytesRead === 0) break;
      filled += bytesRead;
    }
    return { bytes: room.subarray(0, filled), status };
  } catch {
    return null;
  } finally {
    if (file !== undefined) closeSync(file);
  }
}
