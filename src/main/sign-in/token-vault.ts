import { readFile, truncate } from 'node:fs/promises';
import type { ShellSecrets } from '../desktop-shell/desktop-shell';
import { removeWhenFree } from '../files/when-free';
import { writeSmallFile, writingPathOf } from '../files/write-small-file';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';

/** Keeps the person's sign-in between two starts of the program, sealed by the system's secret store. */
export interface TokenVault {
  read(): Promise<string | null>;
  /** Fails when the system seals nothing. What cannot be written is kept until the program ends. */
  write(text: string): Promise<void>;
  clear(): Promise<void>;
}

export function createTokenVault(filePath: string, secrets: ShellSecrets): TokenVault {
  // A write under way when somebody signs out would else land after the clear and bring the sign-in back.
  const inTurn = createOneAfterAnother();
  /** A file that another program keeps from being deleted is emptied: it would sign the person in again. */
  const forget = () =>
    removeWhenFree(filePath).catch((error: unknown) =>
      truncate(filePath).catch(() => {
        throw error;
      }),
    );

  /**
   * What a full disk or another program kept out of the file. The site takes each refresh token once, so the older text
   * in the file would sign the person out in the middle of their work.
   */
  let unwritten: string | null = null;

  async function keep(text: string): Promise<void> {
    try {
      await writeSmallFile(filePath, await secrets.seal(text));
      unwritten = null;
    } catch (error) {
      console.warn('The sign-in was not written, and is kept until the program ends.', error);
      unwritten = text;
    }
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

/** Null for what was damaged, or sealed elsewhere or by a sealing that is there no more. */
async function unsealed(sealed: Uint8Array, secrets: ShellSecrets): Promise<string | null> {
  if (!(await secrets.available())) return null;
  try {
    return await secrets.unseal(sealed);
  } catch {
    return null;
  }
}
