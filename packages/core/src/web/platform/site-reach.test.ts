/*
 * Tests the watcher that decides whether the site can be reached, and the probe it is built on.
 * Timers are moved by hand, so intervals of many seconds pass at once and the number of probes at
 * a given moment is exact. The first tests use a fake device and a fake probe, while the last one
 * runs the real probe with fake requests.
 */
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { HttpError } from '../../http/http-client';
import { createSiteProbe, SITE_PROBE_TIMEOUT_MS } from './site-probe';
import { createSiteReach, SITE_REACH_RETRY_MS } from './site-reach';

function device() {
  const listeners = new Set<(online: boolean) => void>();
  let online = true;
  const connectivity: Connectivity = {
    isOnline: () => online,
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
  return {
    connectivity,
    turn(to: boolean) {
      // The value changes before the listeners are told, so a listener that asks `isOnline` gets
      // the new state.
      online = to;
      for (const listener of listeners) listener(to);
    },
  };
}

function reachOf({ answers = true } = {}) {
  const timers = createHandTimers();
  const { connectivity, turn } = device();
  const site = { answers, probes: 0 };
  const probe = async () => {
    site.probes += 1;
    // A probe takes 10 ms and reads `site.answers` only at its end, so a change made while it runs
    // still counts.
    await new Promise<void>((resolve) => void timers.after(10, resolve));
    return site.answers;
  };
  const reach = createSiteReach({ connectivity, probe, timers });
  const told: boolean[] = [];
  reach.subscribe((online) => told.push(online));
  return { reach, site, told, turn, timers };
}

test('checks at the same time share one request, and each change is reported once', async () => {
  const { reach, site, told, timers } = reachOf({ answers: false });
  const asks = Promise.all([reach.siteFailed(), reach.recheck(), reach.siteFailed()]);
  await timers.pass(10);
  expect(await asks).toEqual([false, false, false]);
  expect(site.probes).toBe(1);
  expect([reach.isOnline(), told]).toEqual([false, [false]]);

  // 2010 ms cover one pause of 2000 ms and the 10 ms of the next probe. That probe fails too, but
  // the state is unchanged, so nothing is reported.
  await timers.pass(2010);
  expect([site.probes, told]).toEqual([2, [false]]);
  site.answers = true;
  await timers.pass(2010);
  expect([site.probes, told]).toEqual([3, [false, true]]);
  await timers.pass(10 * SITE_REACH_RETRY_MS);
  expect(site.probes).toBe(3);
});

test('a short gap ends soon after the site is back, and a site that stays away is checked less often', async () => {
  const { reach, site, timers } = reachOf({ answers: false });
  void reach.siteFailed();
  await timers.pass(10_100);
  // With 2000 ms between the end of a probe and the next one, probes start at 0, 2010, 4020, 6030,
  // 8040 and 10,050 ms.
  expect(site.probes).toBe(6);
  // From here on, each probe comes only after the longer pause, so two such periods add two
  // probes.
  await timers.pass(2 * (SITE_REACH_RETRY_MS + 10));
  expect(site.probes).toBe(8);
});

test('a response of the site ends a gap before the next check is due', async () => {
  const { reach, site, told, timers } = reachOf({ answers: false });
  void reach.siteFailed();
  await timers.pass(12_000);
  site.answers = true;
  // Only 10 ms pass after this call, the length of one probe, so the recovery cannot come from a
  // later scheduled check.
  reach.siteAnswered();
  await timers.pass(10);
  expect(told).toEqual([false, true]);
  const { probes } = site;
  // The site already counts as reachable, so another response starts no probe.
  reach.siteAnswered();
  expect(site.probes).toBe(probes);
});

test('the site is not checked while the device is offline, and afterwards only if the site could not be reached before', async () => {
  const { reach, site, told, turn, timers } = reachOf();
  turn(false);
  expect({
    siteFailed: await reach.siteFailed(),
    recheck: await reach.recheck(),
    probes: site.probes,
  }).toEqual({ siteFailed: false, recheck: false, probes: 0 });
  // No probe had failed before the device went offline, so its return is reported at once without
  // a check.
  turn(true);
  expect([site.probes, told]).toEqual([0, [false, true]]);

  site.answers = false;
  void reach.siteFailed();
  await timers.pass(10);
  turn(false);
  await timers.pass(10 * SITE_REACH_RETRY_MS);
  expect(site.probes).toBe(1);
  site.answers = true;
  // This time the site had failed before. The state stays offline until the new probe has ended,
  // 10 ms later.
  turn(true);
  expect([site.probes, reach.isOnline()]).toEqual([2, false]);
  await timers.pass(10);
  expect(told).toEqual([false, true, false, true]);
});

test('after `stop`, a check that was already running is not repeated, although it fails', async () => {
  const { reach, site, told, timers } = reachOf({ answers: false });
  void reach.siteFailed();
  // The running probe still ends after this, but its result is not reported either, so `told`
  // stays empty.
  reach.stop();
  await timers.pass(10 * SITE_REACH_RETRY_MS);
  expect([site.probes, told]).toEqual([1, []]);
});

test('any response counts as reachable, but not that of a gateway while the site is away, nor a silence', async () => {
  const timers = createHandTimers();
  const siteAddress = 'https://velmora.example';
  // Without `http`, a response to the small request is enough, whatever its status.
  const answered = createSiteProbe({
    fetch: async () => new Response(null, { status: 503 }),
    siteAddress,
    timers,
  });
  expect(await answered()).toBe(true);
  // A 401 and a 503 that carries a message count as answers of the site. Only the bare 503 is
  // taken for a gateway.
  const refusals = [
    new HttpError(401, ''),
    new HttpError(503, '', { message: '忙碌中' }),
    new HttpError(503, ''),
  ];
  const seen = refusals.map((refusal) =>
    createSiteProbe({
      fetch: async () => new Response(),
      siteAddress,
      http: { send: () => Promise.reject(refusal) },
      timers,
    })(),
  );
  expect(await Promise.all(seen)).toEqual([true, true, false]);

  // This request ends only when it is aborted. The time limit settles the check first, and since
  // no other responses are counted, the result is false.
  const silent = createSiteProbe({
    fetch: (_, init) =>
      new Promise((_resolve, reject) => {
        init!.signal!.addEventListener('abort', () => reject(init!.signal!.reason));
      }),
    siteAddress,
    timers,
  });
  const answer = silent();
  await timers.pass(SITE_PROBE_TIMEOUT_MS);
  expect(await answer).toBe(false);

  let asked = 0;
  // The first request hangs forever. After 4000 ms the probe asks again, and that response decides
  // the check long before its limit of 12,000 ms.
  const backSoon = createSiteProbe({
    fetch: () => (asked++ === 0 ? new Promise<never>(() => {}) : Promise.resolve(new Response())),
    siteAddress,
    timers,
  });
  const later = backSoon();
  await timers.pass(5000);
  expect([await later, asked]).toEqual([true, 2]);
});
