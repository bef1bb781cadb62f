import { closeSync, constants, openSync, readlinkSync, realpathSync } from 'node:fs';
import { open, readlink, realpath } from 'node:fs/promises';

/*
 * After a folder's path was checked and before it is used, a folder in it can be replaced with a link to the outside.
 * Linux gives an open folder its own path, such as `/proc/self/fd/23`. It always leads to the opened folder, and
 * shows where that lies now. On other systems, the path can only be checked again at the last moment.
 */
const HAS_PATHS_OF_OPEN_FOLDERS = process.platform === 'linux';
const FOLDER_FLAGS = constants.O_RDONLY | constants.O_DIRECTORY | constants.O_NOFOLLOW;

const moved = () => new Error('The folder was moved while it was being opened.');

/**
 * Calls `work` with a path that leads to the folder at this real path, until it has settled. Throws if the real path
 * now leads through a link.
 */
export async function workInFolder<Result>(
  realPath: string,
  work: (path: string) => Promise<Result>,
): Promise<Result> {
  if (!HAS_PATHS_OF_OPEN_FOLDERS) {
    const result = await work(realPath);
    if ((await realpath(realPath)) !== realPath) throw moved();
    return result;
  }
  const folder = await open(realPath, FOLDER_FLAGS);
  try {
    const path = `/proc/self/fd/${folder.fd}`;
    if ((await readlink(path)) !== realPath) throw moved();
    return await work(path);
  } finally {
    await folder.close();
  }
}

/**
 * Calls `start` with a path in which a program can be started. Throws if the folder's path now leads through a link.
 */
export function startInFolder<Started>(realPath: string, start: (path: string) => Started): Started {
  if (!HAS_PATHS_OF_OPEN_FOLDERS) {
    if (realpathSync.native(realPath) !== realPath) throw moved();
    return start(realPath);
  }
  const folder = openSync(realPath, FOLDER_FLAGS);
  try {
    const path = `/proc/self/fd/${folder}`;
    if (readlinkSync(path) !== realPath) throw moved();
    return start(path);
  } finally {
    closeSync(folder);
  }
}
