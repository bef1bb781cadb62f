import { closeSync, constants, type Dirent, openSync, readlinkSync, realpathSync } from 'node:fs';
import { open, readdir, readlink, realpath } from 'node:fs/promises';

/*
 * Between the check of a folder's path and its use, a folder on the way can become a link that leads out. Linux gives an
 * open folder a path of its own, such as `/proc/self/fd/23`. It leads to that folder whatever takes its name, and is
 * a link that tells where the folder lies now. The other systems only allow one more look at the path, at the last moment.
 */
const HAS_PATHS_OF_OPEN_FOLDERS = process.platform === 'linux';
const FOLDER_FLAGS = constants.O_RDONLY | constants.O_DIRECTORY | constants.O_NOFOLLOW;

const moved = () => new Error('The folder was moved while it was being opened.');

export interface OpenFolder {
  readonly entries: Dirent[];
  /** Leads to the folder that was read until it is closed. */
  readonly path: string;
  close(): void;
}

/** Reads the folder at this real path. Unless it `mayHaveMoved`, throws if a link has come to lead there. */
export async function readFolder(
  realPath: string,
  { mayHaveMoved = false }: { mayHaveMoved?: boolean | undefined } = {},
): Promise<OpenFolder> {
  if (mayHaveMoved || !HAS_PATHS_OF_OPEN_FOLDERS) {
    const entries = await readdir(realPath, { withFileTypes: true });
    if (!mayHaveMoved && (await realpath(realPath)) !== realPath) throw moved();
    return { entries, path: realPath, close: () => {} };
  }
  const folder = await open(realPath, FOLDER_FLAGS);
  try {
    const path = `/proc/self/fd/${folder.fd}`;
    if ((await readlink(path)) !== realPath) throw moved();
    const entries = await readdir(path, { withFileTypes: true });
    return { entries, path, close: () => void folder.close().catch(() => {}) };
  } catch (error) {
    await folder.close();
    throw error;
  }
}

/** Calls `start` with a path that a program can start in. Throws if a link has come to lead to the folder. */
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
