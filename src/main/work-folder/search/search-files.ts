import { lstat } from 'node:fs/promises';
import type { Timers } from '@velmora/core/time/timers';
import { MOST_PATTERN_CHARACTERS } from '@velmora/core/work-folder/folder-request-kinds';
import { CANCELLED, done, failed, refused } from '../../signed-requests/request-answers';
import { compileGlob } from '../files/glob';
import { below, type FolderPlace } from '../places/folder-place';
import { folderKind } from '../runner/folder-kind';
import { lineTest, type SearchQuery } from './match-lines';
import type { RunMatch } from './run-match-in-a-worker';
import type { Match, SearchFile } from './search-job';

/** Lists the files, and lets `runMatch` read them, so that the main process never matches a line itself. */
export function searchFiles(runMatch: RunMatch, timers: Timers) {
  return folderKind('search_files', async (input, place, signal) => {
    const query = { query: input.query, regex: input.regex };
    if (!compiles(query)) return failed('bad_regex');
    const start = await place.resolveInside(input.path, { mustExist: true });
    if (!start.ok) return refused(start.reason);

    const timeLimit = new AbortController();
    const clearTimer = timers.after(input.most_seconds * 1000, () => timeLimit.abort());
    const stop = AbortSignal.any([signal, timeLimit.signal]);
    const matches: Match[] = [];
    try {
      const files = await filesToSearch(place, start.path, input.pattern, stop);
      // Searches for one match more than is returned, to know whether there are more.
      const job = {
        root: place.fileSystemPath(place.root),
        files,
        query,
        mostMatches: input.most_matches + 1,
        mostCharacters: input.most_line_characters,
      };
      await runMatch(job, stop, (match) => matches.push(match));
    } catch (error) {
      if (!stop.aborted) throw error;
    } finally {
      clearTimer();
    }
    if (signal.aborted) return CANCELLED;
    return done({
      matches: matches.slice(0, input.most_matches),
      more: matches.length > input.most_matches || timeLimit.signal.aborted,
    });
  });
}

/** Compiling a long pattern would block the main process, and a pattern with deeply nested groups would crash it. */
function compiles(query: SearchQuery): boolean {
  if (query.regex && query.query.length > MOST_PATTERN_CHARACTERS) return false;
  try {
    lineTest(query);
    return true;
  } catch {
    return false;
  }
}

/** Files that are too large are not excluded here. The worker gets each size when it opens the file. */
async function filesToSearch(place: FolderPlace, start: string, pattern: string, signal: AbortSignal) {
  const prefix = place.relativeOf(start);
  const absolute = place.fileSystemPath(start);
  if (!(await lstat(absolute)).isDirectory()) return [{ absolute, relative: prefix }];

  const matchesGlob = compileGlob(pattern);
  const files: SearchFile[] = [];
  for await (const entry of place.walk(start, { recursive: true, signal, namesOnly: true })) {
    if (!entry.regular || !matchesGlob(entry.relative) || !place.reaches(entry.relative)) continue;
    files.push({ absolute: place.fileSystemPath(entry.absolute), relative: below(prefix, entry.relative) });
  }
  return files;
}
