import type { Dirent, Stats } from 'node:fs';
import { lstat, readdir } from 'node:fs/promises';
import { sep } from 'node:path';
import { letOthersWork } from '../let-others-work';
import { below, compareNames, SKIPPED_FOLDERS, type WalkEntry, type WalkOptions } from './folder-place';
import { workInFolder } from './open-folder';

/** This many entries are examined at the same time. */
const BATCH = 128;

interface Level {
  readonly folder: string;
  /** The folder's path from the start of the walk. */
  readonly prefix: string;
  readonly found: Dirent[];
  next: number;
  /** The statuses of the current batch of entries. */
  statuses: (Stats | null | undefined)[];
}

/**
 * Walks a folder of this computer, reading one folder at a time. Throws when the signal was aborted.
 *
 * Unless the walk must be `complete`, folders below the start that cannot be read are skipped. A build may have deleted
 * them, the person may have no access, or their name may not be valid UTF-8.
 *
 * It does not call itself for the folders inside, because a received folder can be thousands of levels deep.
 */
export async function* walk(root: string, options: WalkOptions): AsyncGenerator<WalkEntry> {
  const { recursive, signal, complete } = options;
  signal?.throwIfAborted();
  const levels = [await readLevel(root, '', options)];
  for (let level = levels.at(-1); level; level = levels.at(-1)) {
    signal?.throwIfAborted();
    const { folder, prefix, found, next } = level;
    const name = found[next]?.name;
    if (name === undefined) {
      levels.pop();
      continue;
    }
    if (next > 0 && next % BATCH === 0) {
      level.statuses = await inLevel(folder, options, (path) =>
        statusesOf(path, prefix, found.slice(next, next + BATCH), options),
      ).catch(() => []);
    }
    await letOthersWork(signal);
    level.next++;
    const entry = entryOf(
      found[next]!,
      below(prefix, name),
      (folder.endsWith(sep) ? folder : folder + sep) + name,
      level.statuses[next % BATCH],
    );
    yield entry;
    if (!recursive || entry.kind !== 'folder' || SKIPPED_FOLDERS.includes(name)) continue;
    const inner = await readLevel(entry.absolute, entry.relative, options).catch((error: unknown) => {
      if (complete) throw error;
      return null;
    });
    if (inner) levels.push(inner);
  }
}

const inLevel = <Result>(
  folder: string,
  { namesOnly }: WalkOptions,
  work: (path: string) => Promise<Result>,
) => (namesOnly ? work(folder) : workInFolder(folder, work));

const readLevel = (folder: string, prefix: string, options: WalkOptions): Promise<Level> =>
  inLevel(folder, options, async (path) => {
    const found = (await readdir(path, { withFileTypes: true })).sort((a, b) => compareNames(a.name, b.name));
    const statuses = await statusesOf(path, prefix, found.slice(0, BATCH), options);
    return { folder, prefix, found, next: 0, statuses };
  });

/** `path` leads to the folder in which the entries were found. */
async function statusesOf(path: string, prefix: string, found: readonly Dirent[], options: WalkOptions) {
  const { namesOnly, signal, needsStatus = () => true } = options;
  if (namesOnly) return [];
  const statuses: Promise<Stats | null | undefined>[] = [];
  for (const entry of found) {
    await letOthersWork(signal);
    const isNeeded = needsStatus(below(prefix, entry.name), kindOf(entry));
    statuses.push(isNeeded ? lstat(path + sep + entry.name).catch(() => null) : Promise.resolve(undefined));
  }
  return Promise.all(statuses);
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
