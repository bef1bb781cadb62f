import { readFile, truncate } from 'node:fs/promises';
import type { ShellSecrets } from '../desktop-shell/desktop-shell';
import { removeWhenFree } from '../files/when-free';
import { writeSmallFile, writingPathOf } from '../files/write-small-file';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { systemTimers, type Timers } from '@velmora/core/time/timers';

/** Stores the person's sign-in between two starts of the program, encrypted by the system's secret store. */
export interface TokenVault {
  read(): Promise<string | null>;
  /** Fails if the system cannot encrypt. A text that cannot be written to the disk is kept in memory. */
  write(text: string): Promise<void>;
  clear(): Promise<void>;
}

const WRITE_AGAIN_AFTER_MS = 10_000;

export function createTokenVault(
  filePath: string,
  secrets: ShellSecrets,
  timers: Pick<Timers, 'after'> = systemTimers,
): TokenVault {
  // A write that is running when somebody signs out must not end after the clear and restore the sign-in.
  const inTurn = createOneAfterAnother();
  /**
   * If another program prevents the file from being deleted, it is emptied. Otherwise, it would sign the person in
   * again.
   */
  const forget = () =>
    removeWhenFree(filePath).catch((error: unknown) =>
      truncate(filePath).catch(() => {
        throw error;
      }),
    );

  /**
   * The text that could not be written, because the disk is full or another program uses the file. The older text in
   * the file has a refresh token that the site no longer accepts, so using it would sign the person out.
   */
  let unwritten: string | null = null;
  let stopWaiting = () => {};

  async function keep(text: string): Promise<void> {
    try {
      await writeSmallFile(filePath, await secrets.seal(text));
      unwritten = null;
    } catch (error) {
      console.warn('The sign-in was not written, and is kept until the program ends.', error);
      unwritten = text;
      stopWaiting();
      stopWaiting = timers.after(WRITE_AGAIN_AFTER_MS, () => void inTurn(keepUnwritten));
    }
  }

  async function keepUnwritten(): Promise<void> {
    if (unwritten !== null) await keep(unwritten);
  }

  return {
    read: () =>
      inTurn(async () => {
        if (unwritten !== null) {
          const text = unwritten;
          await keep(text);
          return text;
        }
        const sealed = await readFile(filePath).catch((error: NodeJS.ErrnoException) => {
          if (error.code === 'ENOENT') return null;
          throw error;
        });
        if (sealed === null) return null;
        const text = await unsealed(sealed, secrets);
        if (text === null) await forget();
        return text;
      }),
    write: (text) =>
      inTurn(async () => {
        if (!(await secrets.available())) {
          throw new Error('The operating system offers no encryption, so the sign-in is not kept.');
        }
        await keep(text);
      }),
    clear: () =>
      inTurn(async () => {
        unwritten = null;
        await forget();
        await removeWhenFree(writingPathOf(filePath));
      }),
  };
}

/** Returns null for data that is damaged, or that was encrypted elsewhere or with a key that no longer exists. */
async function unsealed(sealed: Uint8Array, secrets: ShellSecrets): Promise<string | null> {
  if (!(await secrets.available())) return null;
  try {
    return await secrets.unseal(sealed);
  } catch {
    return null;
  }
}
