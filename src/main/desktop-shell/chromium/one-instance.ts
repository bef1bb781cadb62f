import { createHash } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { createConnection, createServer } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';

/** What a running program tells a later start about itself. */
export interface RunningProgram {
  /** The folder from which it was started. */
  startedIn?: string;
  /** Where it can be seen and used if there is no screen. */
  address?: string;
}

/** An abstract socket, which the system removes when its process ends, so a crash leaves no lock behind. Only Linux has them. */
const socketOf = (userDataFolder: string) =>
  `\0velmora-${createHash('sha256').update(userDataFolder).digest('hex').slice(0, 24)}`;

/**
 * Every user of the computer can connect to the socket, and everybody who knows the program's address can use it. So
 * the program describes itself in a file that only its own user can read.
 */
const descriptionIn = (userDataFolder: string) => join(userDataFolder, 'running-program.json');

/** Tells the program that uses this data folder about a later start. Returns null if there is none. */
export async function announceToRunningProgram(userDataFolder: string): Promise<RunningProgram | null> {
  try {
    await text(createConnection(socketOf(userDataFolder)));
    return JSON.parse(await readFile(descriptionIn(userDataFolder), 'utf8')) as RunningProgram;
  } catch {
    return null;
  }
}

export function createOneInstance(
  userDataFolder: string,
  onLaterStart: () => void,
  aboutThisProgram: () => RunningProgram,
) {
  const server = createServer((later) => {
    later.on('error', () => undefined);
    writeFile(descriptionIn(userDataFolder), JSON.stringify(aboutThisProgram()), { mode: 0o600 })
      .catch((error: unknown) =>
        console.warn('A later start is not told where the program can be seen.', error),
      )
      .finally(() => later.end());
    onLaterStart();
  });
  server.unref();
  let announced = Promise.resolve();
  return {
    /** Returns true in the first program that uses this data folder. The first program is told about each later one. */
    take(): boolean {
      server.on('error', () => undefined);
      server.listen(socketOf(userDataFolder));
      // `listen` claims the name synchronously, and only its event comes later.
      if (server.listening) return true;
      announced = announceToRunningProgram(userDataFolder).then(() => undefined);
      return false;
    },
    /** Settles once the first program was told about this start. */
    announced: () => announced,
    release: () => void server.close(),
  };
}
