import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { isAskedFromHere } from './asked-from-here';
import { isOfAnotherUser } from './other-users';

export interface ListenOptions {
  /** A free port is taken for 0. */
  readonly port: number;
  /**
   * Whether the sockets of the computer's other users are cut. For this, each new socket is looked up in the system's
   * list of all sockets, which takes longer than most responses. So the sites of tests, which end after moments, do
   * without it.
   */
  readonly forOneUser: boolean;
}

/** Listens on the loopback address. WebSockets that pages of other websites open are cut. */
export async function listen({
  port,
  forOneUser,
}: ListenOptions): Promise<{ server: Server; address: string }> {
  const server = createServer();
  if (forOneUser) server.on('connection', (socket) => isOfAnotherUser(socket) && socket.destroy());
  // This runs before the listeners that serve sockets, which leave a closed one alone.
  server.on('upgrade', (request) => isAskedFromHere(request) || request.socket.destroy());
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  return { server, address: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}
