import * as v from 'valibot';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { describe, expect, test } from 'vitest';
import { clientKeyEntry } from './client-key';
import { call, callAt, endpoint } from './endpoint';
import { errorMessage, NO_RESPONSE_WORDS } from './failure-lines';
import { createHttpClient, HttpError } from './http-client';
import { mayHaveBeenDone } from './request-failures';
import { ANSWER_WITHIN_MS, thingOf } from './send-write';

const PATH = '/things/:id';
const thing = v.object({ name: v.string() });
const read = endpoint({ method: 'GET', path: PATH, answer: thing });
const readFile = endpoint({ method: 'GET', path: PATH, answer: 'bytes' });
const rename = endpoint({ method: 'PATCH', path: PATH, body: thing, whenLost: 'again', answer: thing });
const make = endpoint({
  method: 'POST',
  path: '/things',
  body: v.object(clientKeyEntry),
  whenLost: 'again',
  answer: thing,
});
const preview = endpoint({ method: 'POST', path: PATH, whenLost: 'again', does: 'ask', answer: thing });
const stopTask = endpoint({
  method: 'POST',
  path: `${PATH}/stop`,
  whenLost: 'again',
  does: 'set',
  answer: thing,
});
const remove = endpoint({ method: 'DELETE', path: PATH, whenLost: 'again', answer: 'none' });
const removeCounted = endpoint({
  method: 'DELETE',
  path: PATH,
  whenLost: 'again',
  answer: v.object({ left: v.fallback(v.number(), 0) }),
});
const flip = endpoint({ method: 'PATCH', path: `${PATH}/star`, whenLost: 'look', answer: thing });
const stream = endpoint({ method: 'POST', path: PATH, whenLost: 'unsure', answer: 'events' });

const LOST = 'lost';
const SILENCE = 'silence';
const done = { name: 'done' };
const given = { params: { id: 1 } };
const renamed = { ...given, body: done };
const looks = (found: typeof done | null) => ({ ...given, look: async () => found });

/** A site that responds in the given order: with a status, a lost response or a value. */
function siteAnswering(...answers: (number | typeof LOST | typeof SILENCE | typeof done | ReadableStream)[]) {
  const sent: string[] = [];
  const fetch = async (url: unknown, { method, body }: RequestInit = {}) => {
    sent.push([method, url, body].filter(Boolean).join(' '));
    const answer = answers.shift()!;
    if (answer === LOST) throw new TypeError('Failed to fetch');
    if (answer === SILENCE) return new Promise<never>(() => {});
    if (answer instanceof ReadableStream) return new Response(answer);
    return typeof answer === 'number' ? new Response('{}', { status: answer }) : Response.json(answer);
  };
  const tokens = { token: () => null, ensure: async () => null };
  const http = createHttpClient({ baseUrl: '', tokens, fetch: fetch as typeof globalThis.fetch });
  const timers = createHandTimers();
  return { sent, timers, http: { ...http, timers } };
}

type Http = ReturnType<typeof siteAnswering>['http'];

/**
 * Each case: the request, the responses, the outcome and the number of requests that were sent. The outcome is a value,
 * the status of a refusal, "failed", or "unsure" if nobody knows whether the site has carried out the request.
 */
test.each<[string, (http: Http) => Promise<unknown>, Parameters<typeof siteAnswering>, unknown, number]>([
  [
    'after a lost response, the request is sent once more',
    (http) => call(http, rename, renamed),
    [LOST, done],
    done,
    2,
  ],
  [
    'after an error of a gateway, the request is sent once more',
    (http) => call(http, rename, renamed),
    [504, done],
    done,
    2,
  ],
  ['after a refusal, the request is not sent again', (http) => call(http, rename, renamed), [422], 422, 1],
  [
    'after two lost responses, the outcome is unknown',
    (http) => call(http, rename, renamed),
    [LOST, LOST],
    'unsure',
    2,
  ],
  [
    'after two lost responses, the caller may find out that the change was made',
    (http) => call(http, rename, { ...renamed, look: async () => done }),
    [LOST, LOST],
    done,
    2,
  ],
  // The first try may have removed the permission for the second.
  [
    'if only the repeated request is forbidden, the outcome is unknown',
    (http) => call(http, rename, renamed),
    [LOST, 403],
    'unsure',
    2,
  ],
  [
    'if the site is restarting when the request is repeated, the outcome is unknown',
    (http) => call(http, rename, renamed),
    [LOST, 503],
    'unsure',
    2,
  ],
  [
    'if the repeated request is invalid, it was refused',
    (http) => call(http, rename, renamed),
    [LOST, 422],
    422,
    2,
  ],
  [
    'after two lost responses, a request that only reads has failed',
    (http) => call(http, preview, given),
    [LOST, LOST],
    'failed',
    2,
  ],
  [
    'a 404 after a lost response means that the deletion has worked',
    (http) => call(http, remove, given),
    [LOST, 404],
    undefined,
    2,
  ],
  // The browser may have sent the request twice by itself.
  [
    'a 404 as the first response also means that the deletion has worked',
    (http) => call(http, removeCounted, given),
    [404],
    { left: 0 },
    1,
  ],
  [
    'after a lost response, the caller finds out that a toggle has worked',
    (http) => call(http, flip, looks(done)),
    [LOST],
    done,
    1,
  ],
  [
    'after a 404, the caller finds out that a toggle has worked',
    (http) => call(http, flip, looks(done)),
    [404],
    done,
    1,
  ],
  [
    'after a lost response, a toggle without effect may still be carried out later',
    (http) => call(http, flip, looks(null)),
    [LOST],
    'unsure',
    1,
  ],
  [
    'after a 403, a toggle without effect was refused',
    (http) => call(http, flip, looks(null)),
    [403],
    403,
    1,
  ],
  [
    'after a success that cannot be read, the caller finds out what has changed',
    (http) => call(http, flip, looks(done)),
    [200],
    done,
    1,
  ],
  [
    'after a success that cannot be read, nobody says that the request failed',
    (http) => call(http, rename, renamed),
    [200],
    'unsure',
    1,
  ],
  ['a request for a stream is never sent again', (http) => call(http, stream, given), [LOST], 'unsure', 1],
])('%s', async (_, request, answers, outcome, times) => {
  const { http, sent } = siteAnswering(...answers);
  const failureOf = (error: unknown) => {
    if (mayHaveBeenDone(error)) return errorMessage(error, 'failed') === NO_RESPONSE_WORDS && 'unsure';
    return error instanceof HttpError ? error.status : errorMessage(error, 'failed');
  };
  expect(await request(http).catch(failureOf)).toEqual(outcome);
  expect(sent).toHaveLength(times);
});

test('a repeated request has the same key, and a cancelled one is not repeated', async () => {
  const { http, sent } = siteAnswering(LOST, done, LOST);
  await call(http, make, { body: { client_key: 'a' } });
  expect(sent).toEqual(Array(2).fill('POST /things {"client_key":"a"}'));

  const stop = new AbortController();
  const stopped = call(http, rename, { ...renamed, signal: stop.signal });
  stop.abort();
  await expect(stopped).rejects.toThrow();
  expect(sent).toHaveLength(3);
});

describe('the order of the writes', () => {
  test('changes of the same thing are sent one after the other, including repeats', async () => {
    const { http, sent } = siteAnswering(LOST, done, done, done, done);
    const parts = ['1', '1', '2'].map((id, at) =>
      call(http, rename, { params: { id }, body: { name: `${at}` } }),
    );
    const star = call(http, flip, { params: { id: 1 }, look: async () => null });
    await Promise.all([...parts, star]);
    const writes = (id: number) => sent.filter((line) => line.includes(`/things/${id}`));
    expect(writes(1)).toEqual([
      'PATCH /things/1 {"name":"0"}',
      'PATCH /things/1 {"name":"0"}',
      'PATCH /things/1 {"name":"1"}',
      'PATCH /things/1/star',
    ]);
    expect(sent.indexOf(writes(2)[0]!)).toBeLessThan(3);
  });

  test.each([
    [PATH, '/things/7', '/things/7'],
    [`${PATH}/values`, '/things/7/values?view=1', '/things/7'],
    ['/places/:place/things/:id/star', '/places/a/things/7/star', '/places/a/things/7'],
    ['/settings', '/settings', '/settings'],
    // The site has sent this address, so it is not made from the path.
    [`${PATH}/values`, '/elsewhere/7', '/elsewhere/7'],
  ])('%s at %s belongs to %s', (path, address, owner) => {
    expect(thingOf({ path }, address)).toBe(owner);
  });

  test('POSTs that set the same thing wait for one another, but not for its other changes', async () => {
    const { http, sent } = siteAnswering(SILENCE, SILENCE, SILENCE, SILENCE, done);
    const register = endpoint({ ...stopTask, path: '/computers' });
    void call(http, rename, renamed);
    void call(http, stopTask, given);
    void call(http, stopTask, given);
    void call(http, register);
    void call(http, register);
    await expect.poll(() => sent).toHaveLength(4);
    expect(sent.filter((line) => line.startsWith('POST')).toSorted()).toEqual([
      'POST /computers',
      'POST /computers',
      'POST /things/1/stop',
    ]);
  });

  test('a request that is sent while the page closes does not wait', async () => {
    const { http, sent } = siteAnswering(SILENCE, done);
    void callAt(http, rename, '/things/1', { body: done });
    await expect.poll(() => sent).toHaveLength(1);
    expect(await callAt(http, rename, '/things/1', { body: done, keepalive: true })).toEqual(done);
  });
});

test('a POST that sets something is repeated at once, but not after a long time', async () => {
  const { http, sent, timers } = siteAnswering(LOST, done, SILENCE);
  expect(await call(http, stopTask, given)).toEqual(done);
  expect(sent).toHaveLength(2);

  const late = call(http, stopTask, given).catch(mayHaveBeenDone);
  await timers.pass(ANSWER_WITHIN_MS);
  expect([await late, sent.length]).toEqual([true, 3]);
});

test('a connection without any response does not block later requests for ever', async () => {
  const { http, timers } = siteAnswering(SILENCE, SILENCE, done);
  const look = () => new Promise<never>(() => {});
  const lost = call(http, rename, { ...renamed, look }).catch(mayHaveBeenDone);
  const next = call(http, rename, renamed);
  await timers.pass(4 * ANSWER_WITHIN_MS);
  expect(await Promise.all([lost, next])).toEqual([true, done]);
});

test.each([
  ['POST that only asks', preview],
  ['GET', read],
])('a %s has failed if no response came in time', async (_, asks) => {
  const { http, timers } = siteAnswering(SILENCE, SILENCE);
  const failure = call(http, asks, given).catch(mayHaveBeenDone);
  await timers.pass(4 * ANSWER_WITHIN_MS);
  expect(await failure).toBe(false);
});

test('a response that arrives slowly is read to its end, but a read fails once nothing more comes', async () => {
  const slow = new TransformStream<Uint8Array, Uint8Array>();
  const parts = slow.writable.getWriter();
  const { http, timers } = siteAnswering(slow.readable, new ReadableStream(), new ReadableStream());
  const name = '慢慢來';
  const answer = call(http, read, given);
  for (const byte of new TextEncoder().encode(JSON.stringify({ name }))) {
    await parts.write(Uint8Array.of(byte));
    await timers.pass(3 * ANSWER_WITHIN_MS);
  }
  await parts.close();
  expect(await answer).toEqual({ name });

  for (const reads of [read, readFile]) {
    const failure = call(http, reads, given).catch((error: Error) => error.message);
    await timers.pass(4 * ANSWER_WITHIN_MS);
    expect(await failure).toContain('No response');
  }
});
