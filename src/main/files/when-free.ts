// oxlint-disable-next-line no-restricted-imports -- all other files use the functions below, which wait while a file is in use
import { rename, rm } from 'node:fs/promises';
import { setTimeout } from 'node:timers/promises';
import { errorCodeOf } from './file-errors';

const HELD_CODES = ['EACCES', 'EBUSY', 'EPERM'];
const FIRST_WAIT_MS = 20;

interface WaitOptions {
  /** The longest single wait. All waits together take about twice as long. */
  longestWaitMs?: number;
  /** Called before each try. If it throws, there are no further tries. */
  before?(): Promise<unknown>;
  platform?: string;
  wait?(ms: number): Promise<unknown>;
}

export interface RenameOptions extends WaitOptions {
  move?(from: string | Buffer, to: string | Buffer): Promise<void>;
}

export interface RemoveOptions extends WaitOptions {
  remove?(path: string): Promise<void>;
}

export const renameWhenFree = (
  from: string | Buffer,
  to: string | Buffer,
  { move = rename, ...options }: RenameOptions = {},
) => whenFree(() => move(from, to), options);

/** Removes a file. A missing file is not an error. */
export const removeWhenFree = (
  path: string,
  { remove = (file) => rm(file, { force: true }), ...options }: RemoveOptions = {},
) => whenFree(() => remove(path), options);

/**
 * Tries again while the file is in use. On Windows, virus scanners and indexers lock a file for a moment after it was
 * written. On other systems, this does not wait.
 */
async function whenFree(
  act: () => Promise<void>,
  {
    longestWaitMs = 640,
    before = async () => {},
    platform = process.platform,
    wait = setTimeout,
  }: WaitOptions,
): Promise<void> {
  for (let waitMs = FIRST_WAIT_MS; ; waitMs *= 2) {
    await before();
    try {
      return await act();
    } catch (error) {
      const isHeld = platform === 'win32' && HELD_CODES.includes(errorCodeOf(error) ?? '');
      if (!isHeld || waitMs > longestWaitMs) throw error;
    }
    await wait(waitMs);
  }
}
