import { rename } from 'node:fs/promises';
import { setTimeout } from 'node:timers/promises';
import { errorCodeOf } from './file-errors';

const HELD_CODES = ['EACCES', 'EBUSY', 'EPERM'];
const FIRST_WAIT_MS = 20;
const LONGEST_WAIT_MS = 640;

/** On Windows, virus scanners and indexers hold a file for a moment once it was written. Elsewhere nothing is waited for. */
export async function renameWhenFree(
  from: string,
  to: string,
  {
    platform = process.platform as string,
    move = rename,
    wait = setTimeout as (ms: number) => Promise<unknown>,
  } = {},
): Promise<void> {
  for (let waitMs = FIRST_WAIT_MS; ; waitMs *= 2) {
    try {
      return await move(from, to);
    } catch (error) {
      const isHeld = platform === 'win32' && HELD_CODES.includes(errorCodeOf(error) ?? '');
      if (!isHeld || waitMs > LONGEST_WAIT_MS) throw error;
    }
    await wait(waitMs);
  }
}
