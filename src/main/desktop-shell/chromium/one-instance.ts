import { createHash } from 'node:crypto';
import { createConnection, createServer } from 'node:net';

export interface OneInstance {
  /** Returns true in the first program that uses this data folder. The first program is told about each later one. */
  take(): boolean;
  /** Settles once the first program was told about this start. */
  announced(): Promise<void>;
  release(): void;
}

/**
 * Uses an abstract socket, which the system removes when its process ends, so a crash leaves no lock behind. Only
 * Linux has them.
 */
export function createOneInstance(userDataFolder: string, onLaterStart: () => void): OneInstance {
  const name = `\0velmora-${createHash('sha256').update(userDataFolder).digest('hex').slice(0, 24)}`;
  const server = createServer((later) => {
    later.destroy();
    onLaterStart();
  });
  server.unref();
  let announced = Promise.resolve();
  return {
    take() {
      server.on('error', () => undefined);
      server.listen(name);
      // `listen` claims the name synchronously, and only its event comes later.
      if (server.listening) return true;
      announced = new Promise((resolve) => {
        createConnection(name)
          .on('error', () => undefined)
          .on('close', () => resolve());
      });
      return false;
    },
    announced: () => announced,
    release: () => void server.close(),
  };
}
