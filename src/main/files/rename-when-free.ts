// oxlint-disable-next-line no-restricted-imports -- the one place that waits for the file
import { rename } from 'node:fs/promises';
import { setTimeout } from 'node:timers/promises';
import { errorCodeOf } from './file-errors';

const HELD_CODES = ['EACCES', 'EBUSY', 'EPERM'];
const FIRST_WAIT_MS = 20;

export interface RenameOptions {
  /** The last wait. All together take about twice as long. */
  longestWaitMs?: number;
  /** Called before each try. What it throws ends them. */
  before?(): Promise<unknown>;
  platform?: string;
  move?(from: string | Buffer, to: string | Buffer): Promise<void>;
  wait?(ms: number): Promise<unknown>;
}

/** On Windows, virus scanners and indexers hold a file for a moment once it was written. Elsewhere nothing is waited for. */
export async function renameWhenFree(
  from: string | Buffer,
  to: string | Buffer,
  {
    longestWaitMs = 640,
    before = async () => {},
    platform = process.platform,
    move = rename,
    wait = setTimeout,
  }: RenameOptions = {},
): Promise<void> {
  for (let waitMs = FIRST_WAIT_MS; ; waitMs *= 2) {
    await before();
    try {
      return await move(from, to);
    } catch (error) {
      const isHeld = platform === 'win32' && HELD_CODES.includes(errorCodeOf(error) ?? '');
      if (!isHeld || waitMs > longestWaitMs) throw error;
    }
    await wait(waitMs);
  }
}
