import type { Dirent, Stats } from 'node:fs';
import { lstat } from 'node:fs/promises';
import { sep } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { below, compareNames, SKIPPED_FOLDERS, type WalkEntry, type WalkOptions } from './folder-place';
import { type OpenFolder, readFolder } from './open-folder';

/** This many entries are examined at the same time. After each batch, the main process can do other work. */
const BATCH = 128;

/**
 * Walks a folder of this computer, reading one folder at a time. Throws when the signal was aborted.
 *
 * Unless the walk must be `complete`, folders below the start that cannot be read are skipped. A build may have deleted them, the person may have no
 * access, or their name may not be valid UTF-8.
 */
export function walk(root: string, options: WalkOptions): AsyncGenerator<WalkEntry> {
  return walkLevel(root, '', options);
}

async function* walkLevel(folder: string, prefix: string, options: WalkOptions): AsyncGenerator<WalkEntry> {
  options.signal?.throwIfAborted();
  const opened = await readFolder(folder, { mayHaveMoved: options.namesOnly }).catch((error: unknown) => {
    if (prefix === '' || options.complete) throw error;
    return null;
  });
  if (!opened) return;
  try {
    yield* entriesOf(opened, folder, prefix, options);
  } finally {
    opened.close();
  }
}

async function* entriesOf(
  opened: OpenFolder,
  folder: string,
  prefix: string,
  options: WalkOptions,
): AsyncGenerator<WalkEntry> {
  const { recursive, signal, namesOnly, needsStatus = () => true } = options;
  const level = opened.entries.sort((a, b) => compareNames(a.name, b.name));
  const folderWithSeparator = folder.endsWith(sep) ? folder : folder + sep;

  for (let first = 0; first < level.length; first += BATCH) {
    const batch = level.slice(first, first + BATCH);
    if (first > 0) await nextTurn();
    const statusOf = async (found: Dirent) =>
      needsStatus(below(prefix, found.name), kindOf(found))
        ? lstat(opened.path + sep + found.name).catch(() => null)
        : undefined;
    const statuses = namesOnly ? [] : await Promise.all(batch.map(statusOf));

    for (const [index, found] of batch.entries()) {
      signal?.throwIfAborted();
      const entry = entryOf(
        found,
        below(prefix, found.name),
        folderWithSeparator + found.name,
        statuses[index],
      );
      yield entry;
      if (recursive && entry.kind === 'folder' && !SKIPPED_FOLDERS.includes(found.name)) {
        yield* walkLevel(entry.absolute, entry.relative, options);
      }
    }
  }
}

const kindOf = (found: Dirent) => (found.isDirectory() ? 'folder' : 'file');

/** `status` is null if it could not be read, and undefined if it was not requested. */
function entryOf(
  found: Dirent,
  relative: string,
  absolute: string,
  status: Stats | null | undefined,
): WalkEntry {
  const type = status === undefined ? found : status;
  return {
    relative,
    absolute,
    kind: kindOf(found),
    size: status?.size ?? null,
    modifiedAt: status?.mtime.toJSON() ?? null,
    link: type?.isSymbolicLink() ?? false,
    regular: type?.isFile() ?? false,
  };
}
