import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';

const SESSION_FOLDER = /^built-in-browser-[\da-fA-F-]{36}$/;
const KEPT_COOKIES_FILE = /^built-in-browser-cookies-[\da-fA-F-]{36}\.bin$/;
const PEOPLE_FILE = 'built-in-browser-people.json';

/**
 * Deletes the data of the browser that earlier versions had inside the program's own windows. Never fails: what
 * cannot be deleted now is deleted at the next start.
 */
export async function deleteFormerBrowserData(userDataFolder: string): Promise<void> {
  const paths = [
    ...(await pathsMatching(join(userDataFolder, 'Partitions'), SESSION_FOLDER)),
    ...(await pathsMatching(userDataFolder, KEPT_COOKIES_FILE)),
    join(userDataFolder, PEOPLE_FILE),
  ];
  await Promise.allSettled(paths.map((path) => rm(path, { recursive: true, force: true })));
}

async function pathsMatching(folder: string, pattern: RegExp): Promise<string[]> {
  const names = await readdir(folder).catch(() => []);
  return names.filter((name) => pattern.test(name)).map((name) => join(folder, name));
}
