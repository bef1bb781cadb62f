/*
 * Follows a signed request from the site's key and clock through the check to the runner. The key,
 * the clock and the check have their own tests, and the runner then works with the real check, so
 * its requests are really signed and verified. `siteClock` stands still at `NOW`, while the
 * runner's timers start there and are moved by hand.
 */
import { describe, expect, it } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { createHandShell, type HandPage } from '../testing/hand-shell';
import { createSigningSite } from '../testing/signing-site';
import { quietWarnings } from '../work-folder/testing/quiet-warnings';
import { checkSignedRequest } from './check-signed-request';
import { CANCELLED, done } from './request-answers';
import { createSignedRequestRunner } from './signed-request-runner';
import { createSiteClock } from './site-clock';
import { createSiteKey } from './site-key';

const NOW = Date.UTC(2026, 6, 15);
const FIELDS = { id: 'r1', computer_key: 'this', expires_at: new Date(NOW + 60_000).toISOString() };
const siteClock = { now: async () => NOW };
const siteKeyOf = (send: typeof fetch) => createSiteKey({ fetch: send, siteAddress: 'https://site.test' });

describe("the site's key", () => {
  const keyOf = (bytes: number) => Buffer.alloc(bytes, 1).toString('base64');

  it.each([
    [new Response('', { status: 500 }), 'The site answered 500 for its public key.'],
    [
      Response.json({ algorithm: 'ed25519', public_key: keyOf(31) }),
      'The site answered no Ed25519 public key.',
    ],
    [
      Response.json({ algorithm: 'Ed25519', public_key: keyOf(32) }),
      'The site answered no Ed25519 public key.',
    ],
    [Response.json(null), 'The site answered no Ed25519 public key.'],
  ])('is read again after an invalid response (%#), and then stored', async (bad, words) => {
    const site = createSigningSite();
    const asked: unknown[] = [];
    // `push` returns the new length, so only the first request gets the bad response.
    const siteKey = siteKeyOf(async (address) => (asked.push(address) === 1 ? bad : site.fetch(address)));
    await expect(siteKey.current()).rejects.toThrow(words);
    // Both calls share one read, and the call after them uses the stored key. With the failed
    // read, that makes two requests.
    await Promise.all([siteKey.current(), siteKey.current()]);
    await siteKey.current();
    expect(asked).toEqual(Array(2).fill('https://site.test/api/work-folder/public-key'));
  });
});

describe("the site's clock", () => {
  /** The computer's clock is one minute ahead. The response takes two seconds. */
  function open() {
    const computer = { now: NOW + 60_000, steadyNow: 0 };
    const pass = (ms: number) => {
      computer.now += ms;
      computer.steadyNow += ms;
    };
    let reads = 0;
    let headers: Record<string, string> | undefined;
    const clock = createSiteClock({
      siteAddress: 'https://site.test',
      now: () => computer.now,
      steadyNow: () => computer.steadyNow,
      async fetch() {
        reads += 1;
        if (!headers) throw new TypeError('fetch failed');
        pass(2000);
        return new Response('', { headers });
      },
    });
    return {
      clock,
      computer,
      pass,
      reads: () => reads,
      siteSays: (date: number, age?: string) =>
        (headers = { date: new Date(date).toUTCString(), ...(age && { age }) }),
    };
  }

  it("is read from the site's response, and read again after an hour, after a sleep or when the computer's clock was set", async () => {
    const { clock, computer, pass, siteSays, reads } = open();
    siteSays(NOW);
    // By the computer's clock, the read lasts from NOW + 60,000 to NOW + 62,000, with its middle
    // at NOW + 61,000. The header's date counts as NOW + 500, so the site is 60,500 ms behind, and
    // NOW + 62,000 becomes NOW + 1500. A second read would have added another two seconds.
    expect(await Promise.all([clock.now(), clock.now()])).toEqual([NOW + 1500, NOW + 1500]);
    pass(3_000_000);
    expect([await clock.now(), reads()]).toEqual([NOW + 3_001_500, 1]);
    computer.now -= 60_000;
    siteSays(NOW + 3_000_000, '5');
    // The steady clock was not set back with the other, so the held reading no longer counts. The
    // new response is dated NOW + 3,000,000; 500 ms and the age of 5 seconds make it NOW +
    // 3,005,500 at the middle of the read, and one second later, at its end, it is NOW +
    // 3,006,500.
    expect([await clock.now(), reads()]).toEqual([NOW + 3_006_500, 2]);
    // Exactly one hour is already too old, since a reading is valid only while less has passed.
    pass(3_600_000);
    await clock.now();
    expect(reads()).toBe(3);
  });

  it("is the computer's own while the site does not tell its time", async () => {
    const warnings = quietWarnings();
    const { clock, computer, siteSays } = open();
    expect(await clock.now()).toBe(computer.now);
    expect(warnings).toHaveLength(1);
    siteSays(NOW);
    expect(await clock.now()).toBe(NOW + 1500);
  });
});

describe('the check', () => {
  const site = createSigningSite();
  const facts = () => ({
    siteKey: siteKeyOf(site.fetch),
    computerKey: 'this',
    siteClock,
    ranIds: new Set(['ran']),
  });

  // The checks run in a fixed order, so each row passes those before the one it fails. The third
  // and fourth rows are signed correctly, but have no `id` that is a string. An expiry exactly at
  // `NOW` leaves 0 ms and `never` gives NaN, and neither is greater than zero.
  it.each([
    ['malformed', 'no JSON'],
    ['malformed', JSON.stringify({ payload: JSON.stringify(FIELDS) })],
    ['malformed', site.sign([FIELDS])],
    ['malformed', site.sign({ ...FIELDS, id: 1 })],
    ['bad_signature', createSigningSite().sign(FIELDS)],
    ['bad_signature', site.sign(FIELDS).replace('r1', 'r2')],
    ['bad_signature', JSON.stringify({ payload: JSON.stringify(FIELDS), signature: '' })],
    ['other_computer', site.sign({ ...FIELDS, computer_key: 'other' })],
    ['expired', site.sign({ ...FIELDS, expires_at: new Date(NOW).toISOString() })],
    ['expired', site.sign({ ...FIELDS, expires_at: 'never' })],
    ['ran_before', site.sign({ ...FIELDS, id: 'ran' })],
  ])('refuses with %s (%#)', async (reason, signed) => {
    expect(await checkSignedRequest(signed, facts())).toEqual({ ok: false, reason });
  });

  it('accepts a request that the site signed with a newer key than the stored one', async () => {
    let signing = site;
    const siteKey = siteKeyOf((address) => signing.fetch(address));
    // Stores the first site's key, so the check must fail with it once and then read the new one.
    await siteKey.current();
    signing = createSigningSite();
    // The character takes several bytes in UTF-8 and the signature covers bytes, so both sides
    // must encode the payload alike.
    const request = { ...FIELDS, kind: '讀' };
    expect(await checkSignedRequest(signing.sign(request), { ...facts(), siteKey })).toEqual({
      ok: true,
      request,
      msLeft: 60_000,
    });
  });
});

describe('a runner', () => {
  function open() {
    const site = createSigningSite();
    const siteKey = siteKeyOf(site.fetch);
    const timers = createHandTimers(NOW);
    const shell = createHandShell();
    const makePage = () =>
      shell.windows.make({ title: '', frame: 'none', page: { bridgeScript: '' } }).page as HandPage;
    const runs: AbortSignal[] = [];
    let sleptMs = 0;
    let finish = () => {};
    const runner = createSignedRequestRunner({
      name: 'TestRunner',
      timers: { ...timers, now: () => timers.now() + sleptMs },
      check: (signed, ranIds) =>
        checkSignedRequest(signed, { siteKey, siteClock, computerKey: 'this', ranIds }),
      isOf: ({ id }, { conversationId }) => conversationId === `of ${id}`,
      async run(_request, signal) {
        // An aborted signal is answered before it is recorded, so an empty `runs` proves that no
        // work was started.
        if (signal.aborted) return CANCELLED;
        runs.push(signal);
        return new Promise((resolve) => {
          finish = () => resolve(done({}));
          signal.addEventListener('abort', () => resolve(CANCELLED));
        });
      },
    });
    const page = makePage();
    const handIn = (fields = {}) => runner.carryOut(site.sign({ ...FIELDS, ...fields }), page);
    /** Timers stop during the sleep. */
    const sleep = (ms: number) => void (sleptMs += ms);
    // Each run replaces `finish`, so it is looked up at the time of the call. Passing it directly
    // would hand out the empty first function.
    return { runner, timers, sleep, page, makePage, runs, handIn, finish: () => finish() };
  }
  type Opened = ReturnType<typeof open>;

  const STOPS: [string, (opened: Opened) => unknown][] = [
    ["the site's cancel", ({ runner }) => runner.cancel('r1')],
    ["the person's stop", ({ runner }) => runner.stopWork({ conversationId: 'of r1' })],
    ['the sign-out', ({ runner }) => runner.cancelAll()],
    ['a reload', ({ page }) => page.navigationStarted({ sameDocument: false })],
    ["the page's end", ({ page }) => page.close()],
    ["the page's crash", ({ page }) => page.crash()],
    ['its expiry', ({ timers }) => timers.pass(60_000)],
    [
      'the end of a long sleep',
      ({ sleep, timers }) => {
        // No timer fires during this hour. The runner's next look was set for 5 seconds, the
        // smaller of that and the 60 seconds left, and it finds the expiry long past.
        sleep(3_600_000);
        return timers.pass(5_000);
      },
    ],
  ];

  it.each(STOPS)('stops a request at %s', async (_, stop) => {
    const opened = open();
    const answer = opened.handIn();
    await expect.poll(() => opened.runs).toHaveLength(1);
    await stop(opened);
    expect(await answer).toEqual(CANCELLED);
  });

  // The last two stops are left out because the countdown to the expiry starts only after the
  // check.
  it.each(STOPS.slice(0, -2))(
    'never starts a request that is stopped during its check by %s',
    async (_, stop) => {
      const opened = open();
      const answer = opened.handIn();
      // `carryOut` registers the request before it first waits, so a stop right after the call
      // already reaches it. The runner still calls `run`, but with an aborted signal.
      stop(opened);
      expect([await answer, opened.runs]).toEqual([CANCELLED, []]);
    },
  );

  it('continues when the page navigates inside its document, when another page is closed or other work is stopped, and with an expiry years away', async () => {
    const { runner, handIn, page, makePage, runs, timers, finish } = open();
    // A reload before the request must not stop it.
    page.navigationStarted({ sameDocument: false });
    // The time until 2099 exceeds the 2,147,483,647 ms that `setTimeout` can hold, but the runner
    // waits at most 5 seconds at a time.
    const answer = handIn({ expires_at: '2099-01-01T00:00:00Z' });
    await expect.poll(() => runs).toHaveLength(1);
    page.navigationStarted({ sameDocument: true });
    makePage().close();
    runner.cancel('another');
    runner.stopWork({ conversationId: 'another' });
    await timers.pass(60_000);
    finish();
    expect(await answer).toEqual(done({}));
  });

  it('runs a request only once if it arrives twice at the same time, and never again', async () => {
    const warnings = quietWarnings();
    const { handIn, runs, finish } = open();
    const [first, second] = [handIn(), handIn()];
    // The first request is still unfinished here, but its id already counts as run.
    expect(await second).toBeNull();
    finish();
    expect([await first, await handIn(), runs.length]).toEqual([done({}), null, 1]);
    expect(warnings).toEqual(Array(2).fill(['[TestRunner] a request was not run', 'ran_before']));
  });
});
