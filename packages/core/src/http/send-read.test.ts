/*
 * Checks how a read behaves when its connection is cut, silent or slow. Each test starts reads
 * through `call`, answers the collected requests by hand and moves a clock that stands still
 * otherwise. The number of requests in `out` shows whether a read was sent again, and
 * `site.checks` shows whether the page asked if the site can be reached.
 */
import * as v from 'valibot';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, onTestFinished, test, vi } from 'vitest';
import { call, endpoint } from './endpoint';
import { createHttpClient } from './http-client';
import { logError } from './log-error';
import { isNetworkFailure } from './request-failures';

const readEndpoint = endpoint({ method: 'GET', path: '/things', answer: v.object({ name: v.string() }) });

/** A site whose responses the test gives, in any order. */
function openConnection() {
  const out: ((response: Response | Error) => void)[] = [];
  const fetch = (_: unknown, { signal }: RequestInit = {}) =>
    new Promise<Response>((resolve, reject) => {
      out.push((response) => (response instanceof Error ? reject(response) : resolve(response)));
      // The fake must reject on an abort as a real `fetch` does, with the reason of the signal.
      // Without this, a read that is given up would never settle.
      signal?.addEventListener('abort', () => reject(signal.reason as Error));
    });
  const timers = createHandTimers();
  const device = createHandConnectivity();
  const site = { answers: true, checks: 0 };
  // Counting the checks lets a test prove that the site was not even asked.
  const siteAnswers = async () => {
    site.checks += 1;
    return site.answers;
  };
  const tokens = { token: () => null, ensure: async () => null };
  const connection = { ...device, siteAnswers };
  const http = createHttpClient({ baseUrl: '', tokens, fetch: fetch as typeof globalThis.fetch, connection });
  return { out, timers, device, site, http: { ...http, timers } };
}

const refused = (status: number, body: object = {}) => Response.json(body, { status });
const named = (name: string) => Response.json({ name });
const CUT = () => new TypeError('Failed to fetch');

// The message of the third case is only the name of its status. `siteMessageOf` ignores such a
// message, so this 503 counts as a gap like the one without a message.
test.each<[string, () => Response | Error]>([
  ['the connection was cut', CUT],
  ['a gateway says that the site is away', () => refused(503)],
  ['the site is in maintenance', () => refused(503, { message: 'Service Unavailable' })],
])(
  'a read is sent again by itself if %s, but not while the page says that it is offline',
  async (_, fail) => {
    const { out, timers, site, http } = openConnection();
    const answer = call(http, readEndpoint);
    // The first two tries fail and the third gets the thing. The pauses between them are 250 and
    // 500 ms, so the 1000 ms that pass in each round are enough for both.
    for (let tries = 1; tries <= 3; tries += 1) {
      await expect.poll(() => out).toHaveLength(tries);
      out.at(-1)!(tries < 3 ? fail() : named('三'));
      await timers.pass(1000);
    }
    expect(await answer).toEqual({ name: '三' });

    const failed = call(http, readEndpoint).catch(() => 'failed');
    await expect.poll(() => out).toHaveLength(4);
    // The answer of `siteAnswers` decides whether a failed read is tried again. Now that it is
    // false, the first failure is final, and a further minute brings no fifth request.
    site.answers = false;
    out.at(-1)!(fail());
    expect(await failed).toBe('failed');
    await timers.pass(60_000);
    expect(out).toHaveLength(4);
  },
);

test('a 503 with a message is the response of the site, and each other refusal too', async () => {
  const { out, http, site } = openConnection();
  for (const [status, body] of [
    [503, { message: '翻譯服務忙碌中。' }],
    [500, {}],
    [404, {}],
  ] as const) {
    const failure = call(http, readEndpoint).catch((error: { status: number }) => error.status);
    await expect.poll(() => out).toHaveLength(1);
    // Taking the request out of the list lets the next round wait for a length of 1 again.
    out.pop()!(refused(status, body));
    expect(await failure).toBe(status);
  }
  // None of these failures is a gap, so the read ends before the site is asked whether it can be
  // reached.
  expect(site.checks).toBe(0);
});

test('a read that is out when the site cannot be reached ends, so that the next ones need not wait behind it, and is not logged as an error', async () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => logged.mockRestore());
  const { out, device, site, http } = openConnection();
  const failure = call(http, readEndpoint).catch((error: Error) => error);
  await expect.poll(() => out).toHaveLength(1);
  site.answers = false;
  // The report that the device is offline aborts the read with `ReadGivenUp`. Its message begins
  // like that of a cut connection, so it is recognised as a network failure, but it is not tried
  // again.
  device.set(false);
  expect(isNetworkFailure(await failure)).toBe(true);
  logError('Error reading:', await failure);
  expect(logged).not.toHaveBeenCalled();
});

test('a read on a silent connection also ends if the page knew before that the site cannot be reached', async () => {
  const { out, timers, device, site, http } = openConnection();
  site.answers = false;
  // The change is reported before the read begins, so the read never hears of it. Only the check
  // after 10 seconds of silence can end it.
  device.set(false);
  const failure = call(http, readEndpoint).catch((error: Error) => error);
  await expect.poll(() => out).toHaveLength(1);
  await timers.pass(10_000);
  expect(isNetworkFailure(await failure)).toBe(true);
});

test('a read that is still out when the connection is back is sent once more at once, and the first response counts', async () => {
  const { out, device, http } = openConnection();
  const reads = [call(http, readEndpoint), call(http, readEndpoint)];
  await expect.poll(() => out).toHaveLength(2);
  // The first report sends each of the two reads once more, which makes four requests. At the
  // second report both reads already have two requests out, so nothing is added.
  device.set(true);
  device.set(true);
  await expect.poll(() => out.length).toBeGreaterThanOrEqual(4);
  expect(out).toHaveLength(4);
  // The site was still at work on the first request, whose connection has survived.
  out[0]!(named('first'));
  // The requests at 0 and 2 belong to the first read, those at 1 and 3 to the second. So one read
  // is answered by its original request and the other by its repeat.
  out[3]!(named('second'));
  expect(await Promise.all(reads)).toEqual([{ name: 'first' }, { name: 'second' }]);
  device.set(true);
  expect(out).toHaveLength(4);
});

test('a read on a silent connection is sent once more when the site can be reached, and a slow response still counts', async () => {
  const { out, timers, site, http } = openConnection();
  const answer = call(http, readEndpoint);
  await expect.poll(() => out).toHaveLength(1);
  await timers.pass(9000);
  expect(site.checks).toBe(0);
  await timers.pass(1000);
  await expect.poll(() => out).toHaveLength(2);
  // The failure of the repeat must not end the read while the first request is still out. That one
  // is answered after 60 seconds in all, which is within the 120 seconds of a read.
  out[1]!(CUT());
  await timers.pass(50_000);
  out[0]!(named('slow'));
  expect(await answer).toEqual({ name: 'slow' });
});

test('a long response is not requested twice while its parts arrive', async () => {
  const { out, timers, site, http } = openConnection();
  const answer = call(http, readEndpoint);
  await expect.poll(() => out).toHaveLength(1);
  const { readable, writable } = new TransformStream<Uint8Array>();
  const parts = writable.getWriter();
  out[0]!(new Response(readable));
  // The five parts take 45 seconds together, but each pause is shorter than the 10 seconds of
  // silence after which the site is asked. Each part starts that time anew.
  for (const part of ['{"name":', '"', '長', '"', '}']) {
    await timers.pass(9000);
    await parts.write(new TextEncoder().encode(part));
  }
  await parts.close();
  expect(await answer).toEqual({ name: '長' });
  expect(site.checks).toBe(0);
  expect(out).toHaveLength(1);
});

test('a long response that pauses again and again is requested only once more', async () => {
  const { out, timers, site, http } = openConnection();
  const answer = call(http, readEndpoint);
  await expect.poll(() => out).toHaveLength(1);
  const { readable, writable } = new TransformStream<Uint8Array>();
  const parts = writable.getWriter();
  out[0]!(new Response(readable));
  // Each of the three pauses lasts the full 10 seconds, so the site is asked three times. Only the
  // first check sends a repeat, because after it two requests are out.
  for (const [checks, part] of ['{"name":', '"長"', '}'].entries()) {
    await timers.pass(10_000);
    await expect.poll(() => site.checks).toBe(checks + 1);
    await parts.write(new TextEncoder().encode(part));
  }
  await parts.close();
  expect(await answer).toEqual({ name: '長' });
  expect(out).toHaveLength(2);
});

test('a long response on the second connection is not given up when the time limit of the first one ends', async () => {
  const { out, timers, http } = openConnection();
  const answer = call(http, readEndpoint);
  await timers.pass(10_000);
  await expect.poll(() => out).toHaveLength(2);
  const { readable, writable } = new TransformStream<Uint8Array>();
  const parts = writable.getWriter();
  out[1]!(new Response(readable));
  // The parts arrive 70, 130 and 190 seconds after the start. The first request exceeds its limit
  // at 120 seconds, but that does not end the read while the second is out. The limit of the
  // second begins anew with each part.
  for (const part of ['{"name":', '"長"', '}']) {
    await timers.pass(60_000);
    await parts.write(new TextEncoder().encode(part));
  }
  await parts.close();
  expect(await answer).toEqual({ name: '長' });
});
