import { parseExactJson, printExactJson } from '@velmora/core/json/long-number';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import type { ByteStore } from '../../kit/file-store';
import type { Database, RowsByTable } from '../database';
import { isFolderInUse, markFolderInUse } from './folder-lock';

export interface DataFolderOptions {
  path: string;
  /** Deletes what the folder holds. */
  fresh?: boolean;
  /** Tells the person who started the site. */
  say(line: string): void;
}

export interface DataFolder {
  bytes: ByteStore;
  /** The features' own part of the folder. */
  keptFolder: string;
  /** Writes what is still unsaved, and frees the folder. */
  close(): void;
}

const SAVE_WITHIN_MS = 300;
const tablesShape = v.record(v.string(), v.array(v.looseObject({ id: v.string() })));

/**
 * Fills the database from a folder and saves it there from then on: the rows in `tables.json`, and each stored
 * file in `files`. Returns null when another site is using the folder.
 */
export async function openDataFolder(
  database: Database,
  options: DataFolderOptions,
): Promise<DataFolder | null> {
  const { path, fresh, say } = options;
  if (await isFolderInUse(path)) {
    say(`Another practice site is using ${path}, so this one keeps nothing.`);
    return null;
  }
  const tablesFile = join(path, 'tables.json');
  const filesFolder = join(path, 'files');
  const keptFolder = join(path, 'features');
  if (fresh)
    for (const each of [tablesFile, filesFolder, keptFolder]) rmSync(each, { recursive: true, force: true });

  const rows = readTables(tablesFile);
  if (rows) {
    database.load(rows);
  } else {
    const aside = `${path}-unreadable-${Date.now()}`;
    renameSync(path, aside);
    say(`The practice site's data could not be read. It now lies in ${aside}, and the site begins anew.`);
  }
  // The folder holds the key that signs sign-ins.
  mkdirSync(filesFolder, { recursive: true, mode: 0o700 });
  const unlock = await markFolderInUse(path);

  // A hash, so that no id can name a path.
  const fileOf = (id: string) => join(filesFolder, createHash('sha256').update(id).digest('hex'));
  const removedFiles = new Set<string>();
  let timer: NodeJS.Timeout | null = null;

  const save = () => {
    timer = null;
    try {
      replaceFile(tablesFile, printExactJson(database.dump())!);
      // Deleted only now: until the rows were saved, a saved row could still name these files.
      for (const id of removedFiles) rmSync(fileOf(id), { force: true });
      removedFiles.clear();
    } catch (error) {
      say(`The practice site's data could not be saved: ${String(error)}`);
    }
  };
  const stopSaving = database.onWrite(() => void (timer ??= setTimeout(save, SAVE_WITHIN_MS)));

  return {
    keptFolder,
    bytes: {
      get: (id) => (existsSync(fileOf(id)) ? readFileSync(fileOf(id)) : undefined),
      set(id, bytes) {
        removedFiles.delete(id);
        replaceFile(fileOf(id), bytes);
      },
      delete: (id) => removedFiles.add(id),
    },
    close() {
      stopSaving();
      if (timer) clearTimeout(timer);
      save();
      unlock();
    },
  };
}

/** Returns no rows for a folder that is new, and null for one that cannot be read. */
function readTables(file: string): RowsByTable | null {
  try {
    return v.parse(tablesShape, parseExactJson(readFileSync(file, 'utf8')));
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT' ? {} : null;
  }
}

/** A kill leaves the old file or the new one, never half of either. */
function replaceFile(file: string, content: string | Buffer): void {
  writeFileSync(`${file}.new`, content, { mode: 0o600, flush: true });
  renameSync(`${file}.new`, file);
}
