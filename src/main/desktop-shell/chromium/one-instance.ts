import { createHash } from 'node:crypto';
import { createConnection, createServer } from 'node:net';

export interface OneInstance {
  /** True for the first program over this data folder; a later one is announced to it. */
  take(): boolean;
  /** Settles once the first program has heard of this start. */
  announced(): Promise<void>;
  release(): void;
}

/** A name of the system's that dies with its process, so a crash leaves no lock behind. Linux alone has such names. */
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
      // `listen` takes the name at once; only its event comes later.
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
