/*
 * Checks the requests of a sign-in without a site: the authorization URL, the reading of the
 * redirect, the requests for tokens and the check of stored tokens. The token client gets a fake
 * `fetch` and a fixed `now`, so a test decides what each request meets and can compute the expiry.
 * Fake timers let the waits between tries pass at once, and the times at which requests were sent
 * show when the client tried again.
 */
import { createHash } from 'node:crypto';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { createPkceRequests, readAuthorizationResult } from './pkce-requests';
import { standardPkceCrypto } from './standard-pkce-crypto';
import { createTokenClient } from './token-client';
import { isTokenSet } from './token-source';

test('each sign-in has its own verifier and state, and a query that the site can check', async () => {
  const options = {
    target: { clientId: 'desktop', redirectUri: 'http://127.0.0.1:5000/back' },
    baseUrl: 'https://site',
    scopes: ['workspace', 'files'],
    crypto: standardPkceCrypto,
  };
  const requests = createPkceRequests(options);
  const [first, second] = [await requests.create(), await requests.create()];
  expect(first.verifier).toMatch(/^[\w-]{43,128}$/);
  expect(second.verifier).not.toBe(first.verifier);
  expect(second.state).not.toBe(first.state);

  // Computed with Node's own hash, so a mistake in `standardPkceCrypto` cannot hide in both the
  // expected and the actual value.
  const challenge = createHash('sha256').update(first.verifier).digest('base64url');
  expect(first.authorizationUrl).toBe(
    'https://site/oauth/authorize?client_id=desktop&redirect_uri=http%3A%2F%2F127.0.0.1%3A5000%2Fback' +
      `&response_type=code&scope=workspace+files&state=${first.state}` +
      `&code_challenge=${challenge}&code_challenge_method=S256`,
  );
  const asked = await createPkceRequests({ ...options, prompt: 'login' }).create();
  expect(asked.authorizationUrl).toMatch(/&prompt=login$/);
});

// The rows fix the order of the checks: first the state, then the error, then the code. An error
// therefore wins over a code that came with it, but a missing state wins over the error. An empty
// error counts as none.
test.each([
  ['?state=mine&code=abc', { ok: true, code: 'abc' }],
  ['state=mine&code=abc&error=access_denied', { ok: false, error: 'access_denied' }],
  ['state=other&code=abc', { ok: false, error: 'state_mismatch' }],
  ['code=abc&error=access_denied', { ok: false, error: 'state_mismatch' }],
  ['state=mine&code=&error=', { ok: false, error: 'missing_code' }],
])('the result of the redirect %s', (query, result) => {
  expect(readAuthorizationResult(query, 'mine')).toEqual(result);
});

test('only a response about the sign-in itself counts as a refusal, not an outdated build, a busy site or a lost connection', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const fetch = vi.fn<typeof globalThis.fetch>();
  const client = createTokenClient({ baseUrl: 'https://site', fetch, now: () => 1000 });
  const refresh = async () => {
    const answer = client.refresh({ clientId: 'desktop', refreshToken: 'r' });
    // The answer may reject while the timers advance, before anyone awaits it. This handler
    // prevents an unhandled rejection, and the caller still receives the rejection from the
    // returned promise.
    answer.catch(() => {});
    await vi.advanceTimersByTimeAsync(60_000);
    return answer;
  };
  const refused = async (status: number) => {
    fetch.mockImplementation(async () => new Response(null, { status }));
    return (await refresh()) as unknown;
  };
  for (const status of [400, 401, 403]) expect(await refused(status)).toEqual({ ok: false, refused: true });
  // 426 and 429 are in the range of refusals but are excepted by `OTHER_REFUSALS`, so a stored
  // sign-in survives them.
  for (const status of [426, 429, 500, 503])
    expect(await refused(status)).toEqual({ ok: false, refused: false });
  fetch.mockRejectedValue(new TypeError('Failed to fetch'));
  expect(await refresh()).toEqual({ ok: false, refused: false });

  fetch.mockResolvedValueOnce(Response.json({ access_token: 'a', refresh_token: 'b', expires_in: 3600 }));
  // `now` is 1000 and the tokens last 3600 seconds, so they expire at 1000 + 3600 * 1000 =
  // 3,601,000.
  const tokens = { accessToken: 'a', refreshToken: 'b', expiresAt: 3_601_000 };
  expect(await refresh()).toEqual({ ok: true, tokens });

  for (const answer of [null, {}, { access_token: 'a', refresh_token: '', expires_in: 3600 }]) {
    // Answers one request. A second try would meet the failing `fetch` from above and end as
    // `refused: false`, so the error also shows that an invalid response is not requested again.
    fetch.mockResolvedValueOnce(Response.json(answer));
    await expect(refresh()).rejects.toThrow('The response with the tokens is invalid.');
  }
});

describe('on a slow or broken connection', () => {
  /** What happens to each request for tokens: after so many seconds it is answered, or lost if the text says so. */
  async function ask(kind: 'code' | 'renewal', ...fates: [seconds: number, status: number | 'lost'][]) {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const begun = Date.now();
    const sentAt: number[] = [];
    const fetch = async () => {
      // The number of requests sent so far selects the fate, and a request without one never gets
      // a response. The access token carries the request's number, so 'a2' means that the second
      // request won.
      const [seconds, status] = fates[sentAt.length] ?? [Infinity, 'lost'];
      sentAt.push((Date.now() - begun) / 1000);
      const tokens = { access_token: `a${sentAt.length}`, refresh_token: 'r', expires_in: 3600 };
      if (seconds === Infinity) return new Promise<never>(() => {});
      await new Promise((resolve) => void setTimeout(resolve, seconds * 1000));
      if (status === 'lost') throw new TypeError('Failed to fetch');
      return Response.json(status === 200 ? tokens : {}, { status });
    };
    const client = createTokenClient({ baseUrl: 'https://site', fetch, now: () => 0 });
    const answer =
      kind === 'code'
        ? client.exchangeCode({ clientId: 'desktop', redirectUri: '/', code: 'once', verifier: 'v' })
        : client.refresh({ clientId: 'desktop', refreshToken: 'r' });
    await vi.advanceTimersByTimeAsync(120_000);
    const result = await answer;
    return { sentAt, result: result.ok ? result.tokens.accessToken : result.refused ? 'refused' : 'lost' };
  }

  test('a code is not sent again while the site may respond, but after a gap of the connection', async () => {
    expect(await ask('code', [20, 200])).toEqual({ sentAt: [0], result: 'a1' });
    // The first 503 arrives at 0.5 seconds and is followed by a wait of 1 second, so the next
    // request starts at 1.5. That one fails at 2, and the doubled wait leads to 4.
    expect(await ask('code', [0.5, 503], [0.5, 503], [1, 200])).toEqual({
      sentAt: [0, 1.5, 4],
      result: 'a3',
    });
    expect(await ask('code', [0.5, 'lost'], [0, 400])).toEqual({ sentAt: [0, 1.5], result: 'refused' });
    // The first request is given up after about 30 seconds, and the next follows 1 second later.
    // If that one gets no response either, there is no third, because silence is worth another try
    // only after the first request.
    const afterSilence = [0, expect.closeTo(31, 0)];
    expect(await ask('code', [Infinity, 'lost'], [1, 200])).toEqual({ sentAt: afterSilence, result: 'a2' });
    expect(await ask('code')).toEqual({ sentAt: afterSilence, result: 'lost' });
  });

  test('a renewal takes the first tokens, and is not refused while another try may bring some', async () => {
    // A new try starts every 8 seconds while there is no response. The first request succeeds at
    // 20 seconds, which cancels the fourth try that was due at 24.
    expect(await ask('renewal', [20, 200], [Infinity, 'lost'])).toEqual({ sentAt: [0, 8, 16], result: 'a1' });
    // The second request is refused at 9 seconds, but the first is still open, so the refusal is
    // ignored and the tokens that arrive at 12 count.
    expect(await ask('renewal', [12, 200], [1, 400])).toEqual({ sentAt: [0, 8], result: 'a1' });
    // A lost request does not wait for the 8 seconds: the short wait after a failure replaces the
    // timer that was already running.
    expect(await ask('renewal', [0.5, 'lost'], [1, 200])).toEqual({ sentAt: [0, 1.5], result: 'a2' });
    expect(await ask('renewal', [0.5, 400])).toEqual({ sentAt: [0], result: 'refused' });
    // After 30 seconds, the site would refuse a refresh token whose response was lost.
    expect(await ask('renewal')).toEqual({ sentAt: [0, 8, 16, 24], result: 'lost' });
  });
});

test('revoking continues after the page is closed, and only logs a warning if no server responds', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const error = new TypeError('Failed to fetch');
  const fetch = vi.fn<typeof globalThis.fetch>().mockRejectedValue(error);
  await createTokenClient({ baseUrl: 'https://site', fetch, now: () => 0 }).revoke('a');
  expect(fetch.mock.lastCall![1]).toMatchObject({ method: 'DELETE', keepalive: true });
  // A response with an error status would not be logged, because `revoke` leaves out an
  // `HttpError`.
  expect(warn).toHaveBeenCalledWith('[sign-in] revoke failed:', error);
  warn.mockRestore();
});

test.each([
  [true, {}],
  [true, { ownerId: null }],
  [false, { accessToken: '' }],
  [false, { refreshToken: '' }],
  [false, { expiresAt: '1000' }],
  [false, { ownerId: undefined }],
  [false, { ownerId: 7 }],
])('whether stored tokens are complete: %s with %o', (whole, change) => {
  // The change is spread last, so `ownerId: undefined` really removes the owner. An owner of null
  // is complete, a missing one is not.
  expect(isTokenSet({ accessToken: 'a', refreshToken: 'b', expiresAt: 1, ownerId: 'c', ...change })).toBe(
    whole,
  );
});
