import { once } from 'node:events';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { connect, createServer, type AddressInfo } from 'node:net';
import { join } from 'node:path';

/*
 * The lock file names a port on which its owner listens. The system closes that port however the owner ends,
 * whereas a process id that a killed owner left behind may belong to another process by now.
 */
const lockFileOf = (folder: string) => join(folder, 'in-use');

export async function isFolderInUse(folder: string): Promise<boolean> {
  try {
    const socket = connect(Number(readFileSync(lockFileOf(folder), 'utf8')), '127.0.0.1');
    await once(socket, 'connect');
    socket.destroy();
    return true;
  } catch {
    return false;
  }
}

/** Returns the function that frees the folder. */
export async function markFolderInUse(folder: string): Promise<() => void> {
  const server = createServer((socket) => socket.destroy());
  await once(server.listen(0, '127.0.0.1'), 'listening');
  writeFileSync(lockFileOf(folder), String((server.address() as AddressInfo).port));
  return () => {
    rmSync(lockFileOf(folder), { force: true });
    server.close();
  };
}
