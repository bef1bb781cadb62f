import { closeSync, constants, type Dirent, openSync, readlinkSync, realpathSync } from 'node:fs';
import { open, readdir, readlink, realpath } from 'node:fs/promises';

/*
 * After a folder's path was checked and before it is used, a folder in it can be replaced with a link to the outside.
 * Linux gives an open folder its own path, such as `/proc/self/fd/23`. It always leads to the opened folder, and
 * shows where that lies now. On other systems, the path can only be checked again at the last moment.
 */
const HAS_PATHS_OF_OPEN_FOLDERS = process.platform === 'linux';
const FOLDER_FLAGS = constants.O_RDONLY | constants.O_DIRECTORY | constants.O_NOFOLLOW;

const moved = () => new Error('The folder was moved while it was being opened.');

export interface OpenFolder {
  readonly entries: Dirent[];
  /** Leads to the folder that was read, until it is closed. */
  readonly path: string;
  close(): void;
}

/** Reads the folder at this real path. Throws if the path now leads through a link, unless it `mayHaveMoved`. */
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
