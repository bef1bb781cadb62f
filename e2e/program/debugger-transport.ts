import { once } from 'node:events';
import type { ConnectOverCDPTransport } from 'playwright-core';
import { WebSocket } from 'ws';

/**
 * Connects Playwright to a browser's debugging address. Playwright's own connection compresses every message and
 * unpacks each in another thread. On a busy machine, a test would wait longer for that than for the browser.
 */
export async function openDebuggerTransport(address: string): Promise<ConnectOverCDPTransport> {
  const socket = new WebSocket(address, { perMessageDeflate: false });
  await once(socket, 'open');
  const transport: ConnectOverCDPTransport = {
    send: (message) => socket.send(JSON.stringify(message)),
    close: () => socket.close(),
  };
  socket.on('message', (message) => {
    // Playwright expects that everything caused by one message has run before it gets the next one.
    setImmediate(() => transport.onmessage?.(JSON.parse(String(message as Buffer))));
  });
  socket.on('close', () => transport.onclose?.());
  return transport;
}
