import { readFileSync } from 'node:fs';
import type { Socket } from 'node:net';

const ROOT = 0;
/** The user as whom the browser of a root user runs. */
const NOBODY = 65534;

/** The system's lists of connections, each with the user that it belongs to. Linux alone has them. */
const LISTS = ['/proc/net/tcp', '/proc/net/tcp6'];

/** Whether another user of this computer opened the connection: the loopback address is the same for them all. */
export function isOfAnotherUser({ localPort, remotePort }: Socket, own = process.getuid?.()): boolean {
  const trusted = [ROOT, own, ...(own === ROOT ? [NOBODY] : [])];
  // Each line: number, address and port on this side, on the other side, state, queues, timer, retries, user.
  const ports = ` [0-9A-F]+:${hex(remotePort)} [0-9A-F]+:${hex(localPort)} (?:\\S+ +){4}(\\d+) `;
  return LISTS.some((list) =>
    [...textOf(list).matchAll(new RegExp(ports, 'g'))].some(([, user]) => !trusted.includes(Number(user))),
  );
}

const hex = (port = 0) => port.toString(16).toUpperCase().padStart(4, '0');

function textOf(path: string): string {
  try {
    return readFileSync(path, 'latin1');
  } catch {
    return '';
  }
}
