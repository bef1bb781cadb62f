/*
 * Tests the page's HTTP client on a connection that seems online but stays silent. The client, the
 * site probe, the reach and the rows connectivity share one fake fetch and one set of hand-moved
 * timers, so the failed requests and the change to offline happen on the same clock. Each test
 * starts a read first and then moves the time.
 */
import { call, endpoint } from '@velmora/core/http/endpoint';
import { createHttpClient } from '@velmora/core/http/http-client';
import { createRowsConnectivity } from '@velmora/core/web/platform/rows-connectivity';
import { createSiteProbe } from '@velmora/core/web/platform/site-probe';
import { createSiteReach } from '@velmora/core/web/platform/site-reach';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createPageKeptHttp } from './page-kept-http';

/** A page whose device is online, but whose requests get no response until `site.answers` is true. */
function openPage() {
  const timers = createHandTimers();
  const site = { answers: false };
  const fetch = ((_: string, { signal }: RequestInit = {}) =>
    new Promise<Response>((resolve, reject) => {
      // The flag is read once, when the request starts. A request that began in silence stays open
      // until it is aborted, even if the site answers later.
      if (site.answers) resolve(new Response('"answer"'));
      const stop = () => reject(signal?.reason as Error);
      // A signal that is already aborted fires no more events, so the listener alone would leave
      // this request hanging.
      if (signal?.aborted) stop();
      signal?.addEventListener('abort', stop);
    })) as typeof globalThis.fetch;
  const connection = createHandConnectivity();
  const tokens = { token: () => null, ensure: async () => null };
  const siteHttp = { ...createHttpClient({ baseUrl: '', tokens, fetch, connection }), timers };
  const probe = createSiteProbe({ fetch, siteAddress: '', http: siteHttp, timers });
  const reach = createSiteReach({ connectivity: connection, probe, timers });
  const connectivity = { ...reach, forRows: createRowsConnectivity(reach, timers) };
  return { timers, site, connectivity, ...createPageKeptHttp({ http: siteHttp, connectivity }) };
}

const readEndpoint = (path: string) => endpoint({ method: 'GET', path, answer: v.string() });

test('on a silent connection, a read fails as soon as the page says that it is offline', async () => {
  const { timers, connectivity, http } = openPage();
  // The state is read at the moment of failure. If the read succeeded, this would hold the answer
  // instead, and the check for false would fail.
  const isOnlineAtEnd = call(http, readEndpoint('/things')).catch(() => connectivity.isOnline());
  const offlineAt = new Promise((resolve) => connectivity.subscribe(() => resolve(timers.now())));
  const failedAt = isOnlineAtEnd.then(() => timers.now());
  await timers.pass(60_000);
  expect(await isOnlineAtEnd).toBe(false);
  expect(await failedAt).toBe(await offlineAt);
});

test('a read of rows on a silent connection is answered after a short gap', async () => {
  const { timers, site, connectivity, http } = openPage();
  connectivity.forRows.show(() => true);
  const answer = call(http, readEndpoint('/custom-data/things'));
  // Moves in steps of a second until the page counts as offline, so the site only begins to answer
  // after the gap has started.
  while (connectivity.isOnline()) await timers.pass(1000);
  site.answers = true;
  await timers.pass(5000);
  expect(await answer).toBe('answer');
});
