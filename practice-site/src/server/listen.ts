import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { isAskedFromHere } from './asked-from-here';
import { isOfAnotherUser } from './other-users';

/** Listens on the loopback address. Sockets of web pages and of the computer's other users are cut. */
export async function listen(port: number): Promise<{ server: Server; address: string }> {
  const server = createServer();
  server.on('connection', (socket) => isOfAnotherUser(socket) && socket.destroy());
  // This runs before the listeners that serve sockets, which leave a closed one alone.
  server.on('upgrade', (request) => isAskedFromHere(request) || request.socket.destroy());
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  return { server, address: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}
