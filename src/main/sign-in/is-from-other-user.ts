import { readFileSync } from 'node:fs';
import type { Socket } from 'node:net';

/** A program can also reach an IPv4 address through an IPv6 socket. */
const LISTS = ['/proc/net/tcp', '/proc/net/tcp6'];
const ESTABLISHED = '01';
const ROOT = 0;

/** Linux writes 127.0.0.1:8080 as 0100007F:1F90, and puts zeros before it in the list for IPv6. */
function endOf(address = '', port = 0): string {
  const bytes = Buffer.from(address.split('.').map(Number).toReversed());
  return `${bytes.toString('hex')}:${port.toString(16).padStart(4, '0')}`.toUpperCase();
}

/**
 * Whether another user of the computer has connected to this port of 127.0.0.1. Always false on other systems than
 * Linux, because they do not show one user the arguments with which another user's browser was started. True if the
 * other program has already closed the connection, because Linux then no longer tells whose it was.
 */
export function isFromOtherUser(socket: Socket, port: number, user = process.getuid?.()): boolean {
  if (process.platform !== 'linux') return false;
  const ours = endOf('127.0.0.1', port);
  const theirs = endOf(socket.remoteAddress, socket.remotePort);
  // Each line has a number, the two ends, the state, three other columns and the user.
  const lines = LISTS.flatMap(readLines).map((line) => line.trim().split(/\s+/));
  // Without the port that is listened to, the system does not tell who uses it.
  if (!lines.some(([, local]) => local === ours)) return false;
  const theirLine = lines.find(
    ([, local, remote, state]) => local?.endsWith(theirs) && remote?.endsWith(ours) && state === ESTABLISHED,
  );
  return !theirLine || ![user, ROOT].includes(Number(theirLine[7]));
}

function readLines(list: string): string[] {
  try {
    return readFileSync(list, 'utf8').split('\n');
  } catch {
    return [];
  }
}
