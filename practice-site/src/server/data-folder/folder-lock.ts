import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';

/**
 * The owner of a folder listens on a socket that is named after the folder. The system closes it however the owner ends,
 * whereas a process id or a port that a killed owner left behind may belong to another process by now.
 */
function socketOf(folder: string): string {
  const hash = createHash('sha256').update(resolve(folder)).digest('hex');
  const name = `velmora-site-${hash.slice(0, 16)}`;
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), name);
}

export async function isFolderInUse(folder: string): Promise<boolean> {
  try {
    const socket = connect(socketOf(folder));
    await once(socket, 'connect');
    socket.destroy();
    return true;
  } catch {
    return false;
  }
}

/** Returns the function that frees the folder. */
export async function markFolderInUse(folder: string): Promise<() => void> {
  // A killed owner leaves the name of its socket behind.
  rmSync(socketOf(folder), { force: true });
  const server = createServer((socket) => socket.destroy());
  await once(server.listen(socketOf(folder)), 'listening');
  return () => void server.close();
}
