/*
 * Plays a site with a fixed list of answers against `call`, and checks both what the caller gets
 * and which requests went out. `siteAnswering` records each request as one line of text and gives
 * the answers in turn, while `outcomeOf` moves a clock by hand until a request has ended. The
 * table covers single requests: whether they are repeated, looked up or left unsure. The groups
 * after it cover waiting for the connection, the order of writes to one thing, and connections
 * that stay silent.
 */
import * as v from 'valibot';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { describe, expect, test } from 'vitest';
import { call, callAt, endpoint } from './endpoint';
import { errorMessage, NO_RESPONSE_WORDS, OFFLINE_WORDS } from './failure-lines';
import { createHttpClient, HttpError } from './http-client';
import { mayHaveBeenDone } from './request-failures';
import { firstPause } from './retry-pauses';
import { ANSWER_WITHIN_MS, thingOf } from './send-write';

/**
 * The endpoints share this path where they change the same thing. They differ mainly in `whenLost`
 * and `does`, on which the expected number of requests depends in the tests below.
 */
const PATH = '/things/:id';
const thingShape = v.object({ name: v.string() });
const readEndpoint = endpoint({ method: 'GET', path: PATH, answer: thingShape });
const readFileEndpoint = endpoint({ method: 'GET', path: PATH, answer: 'bytes' });
const renameEndpoint = endpoint({
  method: 'PATCH',
  path: PATH,
  body: thingShape,
  whenLost: 'again',
  answer: thingShape,
});
const makeEndpoint = endpoint({
  method: 'POST',
  path: '/things',
  whenLost: 'if-missing',
  answer: thingShape,
});
/**
 * A repeated payment could be carried out twice, so after a lost response the cases below expect a
 * look for it and no second request.
 */
const payEndpoint = endpoint({ method: 'POST', path: '/payments', whenLost: 'look', answer: thingShape });
/**
 * Although this is a POST, it only reads. Its failure is therefore a plain one, and the person is
 * never told that something may have been done.
 */
const previewEndpoint = endpoint({
  method: 'POST',
  path: PATH,
  whenLost: 'again',
  does: 'ask',
  answer: thingShape,
});
const restoreEndpoint = endpoint({
  method: 'POST',
  path: `${PATH}/restore`,
  whenLost: 'again',
  does: 'set',
  answer: thingShape,
});
/**
 * Like the endpoint above except for `does`. The two are expected to differ after a silence: `set`
 * is sent again, `act` is not.
 */
const markReadEndpoint = endpoint({
  method: 'POST',
  path: `${PATH}/mark-read`,
  whenLost: 'again',
  does: 'act',
  answer: thingShape,
});
const removeEndpoint = endpoint({ method: 'DELETE', path: PATH, whenLost: 'again', answer: 'none' });
/**
 * The fallback supplies `left: 0` when a response has no count. That is the value expected when a
 * 404 shows that the thing is already gone.
 */
const removeCountedEndpoint = endpoint({
  method: 'DELETE',
  path: PATH,
  whenLost: 'again',
  answer: v.object({ left: v.fallback(v.number(), 0) }),
});
const flipEndpoint = endpoint({
  method: 'PATCH',
  path: `${PATH}/star`,
  whenLost: 'if-missing',
  does: 'set',
  answer: thingShape,
});
const streamEndpoint = endpoint({ method: 'POST', path: PATH, whenLost: 'unsure', answer: 'events' });

const LOST = 'lost';
const SILENCE = 'silence';
const done = { name: 'done' };
const given = { params: { id: 1 } };
const renamed = { ...given, body: done };

/** A site that responds in the given order: with a status, a lost response or a value. After that, the connection is lost. */
function siteAnswering(...answers: (number | typeof LOST | typeof SILENCE | typeof done | ReadableStream)[]) {
  const sent: string[] = [];
  const fetch = async (url: unknown, { method, body }: RequestInit = {}) => {
    // A missing body is dropped, so a deletion is recorded as `DELETE /things/1` without a
    // trailing space.
    sent.push([method, url, body].filter(Boolean).join(' '));
    // An exhausted list means a lost connection, so a test without any answers plays a site that
    // is away for good.
    const answer = answers.length > 0 ? answers.shift()! : LOST;
    if (answer === LOST) throw new TypeError('Failed to fetch');
    // This promise ignores the abort signal and never settles. Only a time limit of the caller can
    // end such a request.
    if (answer === SILENCE) return new Promise<never>(() => {});
    if (answer instanceof ReadableStream) return new Response(answer);
    // A bare status comes with the body `{}`. For 503 and 504 this means that there is no message
    // from the site, so they count as the words of a gateway. For 200 it means a success without
    // the declared `name`, which cannot be read.
    return typeof answer === 'number' ? new Response('{}', { status: answer }) : Response.json(answer);
  };
  const tokens = { token: () => null, ensure: async () => null };
  const http = createHttpClient({ baseUrl: '', tokens, fetch: fetch as typeof globalThis.fetch });
  const timers = createHandTimers();
  return { sent, timers, http: { ...http, timers } };
}

type Http = ReturnType<typeof siteAnswering>['http'];

/** Lets the time pass until the request has ended. */
async function outcomeOf(request: Promise<unknown>, { timers }: Http) {
  // The result is wrapped in an array, because a deletion resolves to undefined. `[undefined]`
  // still ends the loop below, where a bare undefined would let it run for ever.
  let outcome: unknown;
  const ended = request.then(
    (value) => (outcome = [value]),
    (error: unknown) => (outcome = [failureWords(error)]),
  );
  while (!outcome) await timers.pass(100);
  await ended;
  return (outcome as [unknown])[0];
}

/**
 * A status is returned only if the request has certainly failed. An `HttpError` whose outcome is
 * unknown, such as a 504 for a new thing, gives the words for a missing response instead. `failed`
 * stands for the message that a caller would supply itself.
 */
const failureWords = (error: unknown) =>
  error instanceof HttpError && !mayHaveBeenDone(error) ? error.status : errorMessage(error, 'failed');

const found = { name: 'found by the look' };
/**
 * Each look takes the next answer, and the last one is repeated without end. With `null, null,
 * found` the thing is missing twice and there from the third look on.
 */
const looks = (...answers: (typeof found | null)[]) => {
  const look = async () => (answers.length > 1 ? answers.shift()! : answers[0]!);
  return { ...given, look };
};

/** Each case: the request, the responses, the outcome and the number of requests that were sent. */
test.each<[string, (http: Http) => Promise<unknown>, Parameters<typeof siteAnswering>, unknown, number]>([
  [
    'a value is sent until the site responds',
    (http) => call(http, renameEndpoint, renamed),
    [LOST, 504, 503, done],
    done,
    4,
  ],
  ['a refusal ends it', (http) => call(http, renameEndpoint, renamed), [422], 422, 1],
  [
    'a repeated request may be refused too',
    (http) => call(http, renameEndpoint, renamed),
    [LOST, 422],
    422,
    2,
  ],
  // The first try may have removed the permission for the second.
  [
    'only the repeated request is forbidden',
    (http) => call(http, renameEndpoint, renamed),
    [LOST, 403],
    NO_RESPONSE_WORDS,
    2,
  ],
  [
    'a change may be found after all',
    (http) => call(http, renameEndpoint, { ...renamed, look: looks(null, found).look }),
    [LOST, 403],
    found,
    2,
  ],
  [
    'a value that the site has already is not sent again',
    (http) => call(http, renameEndpoint, { ...renamed, ...looks(found) }),
    [LOST, done],
    found,
    1,
  ],
  ['a request that only reads has failed', (http) => call(http, previewEndpoint, given), [LOST, 422], 422, 2],
  // A 404 means that an earlier try has deleted it, which may have been one of the browser itself.
  ['a deletion has worked', (http) => call(http, removeEndpoint, given), [LOST, 404], undefined, 2],
  ['a deletion has worked before', (http) => call(http, removeCountedEndpoint, given), [404], { left: 0 }, 1],
  ['a new thing is there', (http) => call(http, makeEndpoint, looks(found)), [LOST], found, 1],
  [
    'a new thing appears late',
    (http) => call(http, makeEndpoint, looks(null, null, found)),
    [LOST],
    found,
    1,
  ],
  [
    'a new thing is missing, so it is sent again',
    (http) => call(http, makeEndpoint, looks(null)),
    [LOST, done],
    done,
    2,
  ],
  [
    'a restarting site has made nothing, so nobody looks for it',
    (http) => call(http, makeEndpoint, looks(found)),
    [503, done],
    done,
    2,
  ],
  [
    'a new thing may still be in work',
    (http) => call(http, makeEndpoint, looks(null)),
    [504],
    NO_RESPONSE_WORDS,
    1,
  ],
  ['a toggle has worked, as a 404 shows', (http) => call(http, flipEndpoint, looks(found)), [404], found, 1],
  ['a toggle was refused', (http) => call(http, flipEndpoint, looks(null)), [403], 403, 1],
  ['a payment is there', (http) => call(http, payEndpoint, looks(found)), [LOST], found, 1],
  [
    'a payment is never repeated',
    (http) => call(http, payEndpoint, looks(null)),
    [LOST, done],
    NO_RESPONSE_WORDS,
    1,
  ],
  ['a restarting site takes no payment', (http) => call(http, payEndpoint, looks(null)), [503, done], 503, 1],
  [
    'after a success whose response cannot be read, the result is looked up',
    (http) => call(http, flipEndpoint, looks(found)),
    [200],
    found,
    1,
  ],
  [
    'a success whose response cannot be read is not called a failure',
    (http) => call(http, renameEndpoint, renamed),
    [200],
    NO_RESPONSE_WORDS,
    1,
  ],
  [
    'a stream is never requested again',
    (http) => call(http, streamEndpoint, given),
    [LOST, done],
    NO_RESPONSE_WORDS,
    1,
  ],
])('%s', async (_, request, answers, outcome, times) => {
  // The cases rest on the difference between two gaps. A 503 without a message means that nothing
  // was carried out, so a payment ends with a plain 503. After a lost response or a 504 the site
  // may have done the work, so the outcome stays unknown until a look or a repeat settles it.
  const { http, sent } = siteAnswering(...answers);
  expect(await outcomeOf(request(http), http)).toEqual(outcome);
  // The count can reveal what the outcome hides. A deletion that is answered with 404 at once and
  // one that gets it on the second try both succeed, but after one and two requests.
  expect(sent).toHaveLength(times);
});

describe('a lost connection', () => {
  test('is waited for, but not for ever', async () => {
    const { http } = siteAnswering();
    expect(await outcomeOf(call(http, renameEndpoint, renamed), http)).toBe(NO_RESPONSE_WORDS);
    // Both requests stay without a response, but only the rename could have changed something. The
    // preview has simply failed, so the caller's own message is shown.
    expect(await outcomeOf(call(http, previewEndpoint, given), http)).toBe('failed');
  });

  test('of ten seconds is followed by short pauses, so that a new thing is soon sent again', async () => {
    const { http, sent, timers } = siteAnswering(LOST, done);
    // With a first pause of 250 ms, 40 of them make ten seconds.
    const backAt = timers.now() + 40 * firstPause.ms;
    // A look that fails says nothing about the thing, whereas null says that it is missing. Only
    // null allows the create to be sent again, so there are two requests in all.
    const look = async () =>
      timers.now() < backAt ? Promise.reject(new TypeError('Failed to fetch')) : null;
    expect(await outcomeOf(call(http, makeEndpoint, { ...given, look }), http)).toEqual(done);
    expect(sent).toHaveLength(2);
  });

  test('ends no patient request', async () => {
    const { http, sent, timers } = siteAnswering();
    const looked: number[] = [];
    const look = async () => (looked.push(sent.length), found);
    const stop = new AbortController();
    const patientEndpoint = endpoint({ ...renameEndpoint, isPatient: true });
    const endless = call(http, patientEndpoint, { ...renamed, signal: stop.signal }).catch(() => 'stopped');
    // This request uses another id, because it would otherwise wait behind the endless one. It
    // shows that a patient request also ends as soon as a look finds its result.
    expect(
      await outcomeOf(call(http, patientEndpoint, { ...renamed, params: { id: 2 }, look }), http),
    ).toEqual(found);
    await timers.pass(3_600_000);
    const tries = sent.length;
    // The longest pause is 60 times 250 ms, thus 15 seconds. If the request is still being tried
    // after an hour, one more minute must add to the count.
    await timers.pass(60_000);
    expect(sent.length).toBeGreaterThan(tries);
    stop.abort();
    expect(await endless).toBe('stopped');
  });

  test('that the device knows of holds changes back until the page says that it is offline, and patient ones for longer', async () => {
    const { http, sent } = siteAnswering(done, done, done);
    const device = createHandConnectivity();
    let saysOffline = false;
    const onBadConnection = { ...http, connection: { ...device, saysOffline: () => saysOffline } };
    device.set(false);
    const held = call(onBadConnection, payEndpoint, looks(null));
    // The payment is held while the device is offline. Once the device is online again it is sent
    // for the first time, so the count of 1 proves that nothing went out before.
    await http.timers.pass(100);
    device.set(true);
    expect([await held, sent.length]).toEqual([done, 1]);

    device.set(false);
    const refused = call(onBadConnection, payEndpoint, looks(null)).catch(failureWords);
    const patient = call(onBadConnection, endpoint({ ...renameEndpoint, isPatient: true }), renamed);
    await http.timers.pass(100);
    saysOffline = true;
    // The state is reported again although it has not changed, because a waiting request looks at
    // `saysOffline` anew only when the connection reports something. The payment then gives up,
    // while the patient rename goes on waiting.
    device.set(false);
    expect(await refused).toBe(OFFLINE_WORDS);
    expect(await call(onBadConnection, payEndpoint, looks(null)).catch(failureWords)).toBe(OFFLINE_WORDS);
    // An hour offline neither ends the patient rename nor sends it. It goes out when the device is
    // online, even though `saysOffline` still returns true.
    await http.timers.pass(3_600_000);
    expect(sent).toHaveLength(1);
    device.set(true);
    expect([await patient, sent.length]).toEqual([done, 2]);
    // The page has not noticed yet that the site is back.
    const siteAnswers = async () => true;
    // `saysOffline` still returns true here, so the payment would be refused as before. It is sent
    // because `siteAnswers` reports that the site can be reached.
    const next = { ...onBadConnection, connection: { ...onBadConnection.connection, siteAnswers } };
    expect([await call(next, payEndpoint, looks(null)), sent.length]).toEqual([done, 3]);
  });
});

describe('the order of the writes', () => {
  test('changes of the same thing are sent one after the other, including repeats', async () => {
    const { http, sent, timers } = siteAnswering(LOST, done, done, done, done);
    // The first two changes and the star belong to thing 1, the third change to thing 2. The lost
    // response hits the first change, so its repeat has to come before the change to `1`, or the
    // older name would win.
    const parts = ['1', '1', '2'].map((id, at) =>
      call(http, renameEndpoint, { params: { id }, body: { name: `${at}` } }),
    );
    const star = call(http, flipEndpoint, { params: { id: 1 }, look: async () => null });
    await timers.pass(1000);
    await Promise.all([...parts, star]);
    const writes = (id: number) => sent.filter((line) => line.includes(`/things/${id}`));
    expect(writes(1)).toEqual([
      'PATCH /things/1 {"name":"0"}',
      'PATCH /things/1 {"name":"0"}',
      'PATCH /things/1 {"name":"1"}',
      'PATCH /things/1/star',
    ]);
    // Thing 2 does not wait for thing 1: its change goes out among the first three requests,
    // although thing 1 needs four in all.
    expect(sent.indexOf(writes(2)[0]!)).toBeLessThan(3);
  });

  // A thing is the address up to the last parameter of its path, so `/places/a/things/7/star`
  // belongs to `/places/a/things/7`. A path without a parameter, or an address that does not fit
  // its path, stands for itself.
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

  test('a POST that sets no value, or that names no thing, waits for nothing', async () => {
    const { http, sent } = siteAnswering(SILENCE, SILENCE, SILENCE, SILENCE, SILENCE);
    const registerEndpoint = endpoint({ ...restoreEndpoint, path: '/computers' });
    // No request gets a response, so one that waited for another would never be sent. The marks go
    // past the silent change of the same thing, and the registrations past each other, because
    // their path has no parameter.
    const changes = [renameEndpoint, markReadEndpoint, markReadEndpoint, registerEndpoint, registerEndpoint];
    for (const each of changes) void call(http, each as typeof renameEndpoint, renamed);
    await expect.poll(() => sent).toHaveLength(changes.length);
  });

  test('patient changes of one thing wait for one another, whatever their address, but hold back no other save', async () => {
    const { http, sent } = siteAnswering(LOST, done, done, done);
    const stepEndpoint = (word: string) =>
      endpoint({ ...flipEndpoint, method: 'POST', path: `${PATH}/${word}`, isPatient: true } as const);
    const steps = ['pin', 'unpin'].map((word) => call(http, stepEndpoint(word), looks(null)));
    await call(http, renameEndpoint, renamed);
    // The lost `pin` is in a pause before its repeat. The rename of the same thing passes it, but
    // `unpin` stays behind it despite its different address.
    expect(sent).toEqual(['POST /things/1/pin', 'PATCH /things/1 {"name":"done"}']);
    await outcomeOf(Promise.all(steps), http);
    expect(sent.slice(2)).toEqual(['POST /things/1/pin', 'POST /things/1/unpin']);
  });

  test('a change fails at once while the page says that it is offline, also if an earlier one still hangs', async () => {
    const { http, sent } = siteAnswering(SILENCE, done);
    const connection = { ...createHandConnectivity(), saysOffline: () => true };
    // Both clients share the same site and clock. Only this one says that it is offline, so the
    // first change can hang on an open connection while the second is refused.
    const offline = { ...http, connection };
    void call(http, renameEndpoint, renamed).catch(() => {});
    await expect.poll(() => sent).toHaveLength(1);
    const late = call(offline, renameEndpoint, { ...given, body: { name: 'late' } });
    expect(await late.catch(failureWords)).toBe(OFFLINE_WORDS);
    // Enough time passes for the hanging change to reach its limit and make room. The refused
    // change must not be sent then, because the person was already told that it was not.
    await http.timers.pass(3 * ANSWER_WITHIN_MS);
    expect(sent.join(' ')).not.toContain('late');
  });

  test('a request that is sent while the page closes does not wait', async () => {
    const { http, sent } = siteAnswering(SILENCE, done);
    void callAt(http, renameEndpoint, '/things/1', { body: done });
    await expect.poll(() => sent).toHaveLength(1);
    // No time passes in this test, so the first change stays silent. Without the exception for
    // `keepalive`, this one would wait behind it and never be sent.
    expect(await callAt(http, renameEndpoint, '/things/1', { body: done, keepalive: true })).toEqual(done);
  });
});

test.each<[string, (http: Http) => Promise<unknown>]>([
  ['POST /things/1/restore', (http) => call(http, restoreEndpoint, given)],
  ['PATCH /things/1/star', (http) => call(http, flipEndpoint, looks(null))],
])('after a silence, %s is sent again before a newer change of the same thing', async (line, change) => {
  const { http, sent } = siteAnswering(SILENCE, done, done);
  const changed = change(http);
  // The deletion is requested while the first change is still silent. It has to stay behind the
  // repeat as well, since a repeat that came after it would find the thing gone.
  const removed = call(http, removeEndpoint, given);
  expect(await outcomeOf(changed, http)).toEqual(done);
  await removed;
  expect(sent).toEqual([line, line, 'DELETE /things/1']);
});

test('a POST that would do harm if it were repeated late is sent again after a lost response, but not after a silence', async () => {
  const { http, sent, timers } = siteAnswering(LOST, done, SILENCE);
  expect(await outcomeOf(call(http, markReadEndpoint, given), http)).toEqual(done);
  expect(sent).toHaveLength(2);

  // After a silence the first request may still be on its way, so it is not repeated. The failure
  // is marked as one that may have been carried out, and the count rises only from 2 to 3.
  const late = call(http, markReadEndpoint, given).catch(mayHaveBeenDone);
  await timers.pass(ANSWER_WITHIN_MS);
  expect([await late, sent.length]).toEqual([true, 3]);
});

test('a connection without any response does not block later requests for ever', async () => {
  const { http, timers } = siteAnswering(SILENCE, SILENCE, done);
  // The look never settles either, so it needs a time limit just as the request does. Otherwise
  // the next change of the same thing would wait for ever.
  const look = () => new Promise<never>(() => {});
  const lost = call(http, renameEndpoint, { ...renamed, look }).catch(mayHaveBeenDone);
  const next = call(http, renameEndpoint, renamed);
  await timers.pass(5 * ANSWER_WITHIN_MS);
  expect(await Promise.all([lost, next])).toEqual([true, done]);
});

test.each([
  ['POST that only asks', previewEndpoint],
  ['GET', readEndpoint],
])('a %s has failed if no response came in time', async (_, asks) => {
  const { http, timers } = siteAnswering(SILENCE, SILENCE);
  const failure = call(http, asks, given).catch(mayHaveBeenDone);
  await timers.pass(4 * ANSWER_WITHIN_MS);
  // The time limit raises a `NoResponseError`, which would mean that a change may have been made.
  // `asFailedRead` turns it into an ordinary error for requests that only read, so the result is
  // false.
  expect(await failure).toBe(false);
});

test('a response that arrives slowly is read to its end, but a read fails once nothing more comes', async () => {
  const slow = new TransformStream<Uint8Array, Uint8Array>();
  const parts = slow.writable.getWriter();
  // The two empty streams begin a response but never deliver a part or end. They serve the reads
  // at the end of this test.
  const { http, timers } = siteAnswering(slow.readable, new ReadableStream(), new ReadableStream());
  const name = '慢慢來';
  const answer = call(http, readEndpoint, given);
  // The text has 20 bytes, and each is followed by three times the limit of a write, so the
  // response only survives if every part starts the time anew. Each Chinese character is split
  // over three parts, which must be joined before they are decoded.
  for (const byte of new TextEncoder().encode(JSON.stringify({ name }))) {
    await parts.write(Uint8Array.of(byte));
    await timers.pass(3 * ANSWER_WITHIN_MS);
  }
  await parts.close();
  expect(await answer).toEqual({ name });

  // A response that is parsed and one that is returned as bytes must both fail when their body
  // stalls, although the status has already arrived.
  for (const reads of [readEndpoint, readFileEndpoint]) {
    const failure = call(http, reads, given).catch((error: Error) => error.message);
    await timers.pass(4 * ANSWER_WITHIN_MS);
    expect(await failure).toContain('No response');
  }
});
