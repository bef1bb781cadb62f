import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { onTestFinished } from 'vitest';
import { createSigningSite, type SigningSite } from '../../testing/signing-site';

/** A site that serves nothing but its public key, until the test ends. The test signs whatever it likes with it. */
export async function serveSigningSite(now = Date.now): Promise<SigningSite & { address: string }> {
  const site = createSigningSite();
  const key = await (await site.fetch('')).text();
  const server = createServer((_request, response) =>
    response.setHeader('Date', new Date(now()).toUTCString()).end(key),
  );
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => server.close().closeAllConnections());
  return { ...site, address: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}
