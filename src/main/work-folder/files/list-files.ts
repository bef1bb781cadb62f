/*
 * Answers a listing request by walking the start folder and matching each entry's path, relative
 * to that start, against the pattern; the answer's paths get the start's own prefix back.
 */
import { done, refused } from '../../signed-requests/request-answers';
import { folderInside } from '../places/folder-inside';
import { below } from '../places/folder-place';
import { folderKind } from '../runner/folder-kind';
import { compileGlob } from './glob';

export const LIST_FILES = folderKind('list_files', async (input, place, signal) => {
  const start = await folderInside(place, input.path);
  if (!start.ok) return refused(start.reason);
  const matchesGlob = compileGlob(input.pattern);
  const prefix = place.relativeOf(start.path);

  const entries = [];
  const options = { recursive: input.recursive, signal, needsStatus: matchesGlob };
  for await (const entry of place.walk(start.path, options)) {
    if (!matchesGlob(entry.relative)) continue;
    // Checked only once a further match turns up, so with a limit of 2, exactly two matches give
    // `more: false` and a third gives `more: true`.
    if (entries.length === input.most_entries) return done({ entries, more: true });
    entries.push({
      path: below(prefix, entry.relative),
      kind: entry.kind,
      size: entry.kind === 'file' ? entry.size : null,
      modified_at: entry.modifiedAt,
    });
  }
  return done({ entries, more: false });
});
