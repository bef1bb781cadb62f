import { once } from 'node:events';
import type { ConnectOverCDPTransport } from 'playwright-core';
import { WebSocket } from 'ws';

/**
 * Playwright's connection to a browser's debugging address. Its own one has every message compressed, and unpacks each in
 * another thread, which on a busy machine makes a test wait longer than for the browser.
 */
export async function openDebuggerTransport(address: string): Promise<ConnectOverCDPTransport> {
  const socket = new WebSocket(address, { perMessageDeflate: false });
  await once(socket, 'open');
  const transport: ConnectOverCDPTransport = {
    send: (message) => socket.send(JSON.stringify(message)),
    close: () => socket.close(),
  };
  socket.on('message', (message) => {
    // As Playwright expects, what a message sets off has run before the next one comes.
    setImmediate(() => transport.onmessage?.(JSON.parse(String(message as Buffer))));
  });
  socket.on('close', () => transport.onclose?.());
  return transport;
}
