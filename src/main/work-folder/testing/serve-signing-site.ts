import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { onTestFinished } from 'vitest';
import { createSigningSite, type SigningSite } from '../../testing/signing-site';

/** Starts a site that only serves its public key, until the test ends. The test can sign anything with its key. */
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
