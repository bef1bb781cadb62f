/*
 * Runs the token connector with a scripted site response and a settable clock, so nothing touches
 * the network or waits for real time. `connectorWith` supplies a sign-in, a valid response and a
 * fixed time, and a test overrides just the parts its case needs. The cases follow one fetch from
 * the sign-in checks through the request to the expiry checks, and then the pauses that a failed
 * fetch leaves for the next one.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { createSyncTokenConnector, type SyncTokenConnectorParts } from './sync-token-connector';

/**
 * Whole seconds in milliseconds, because `expires_at` and the `Date` header have no finer unit.
 * `ANSWER` thus expires at second 1300, which is 300 s after `NOW`.
 */
const NOW = 1_000_000;
const SOURCE: SyncTokenConnectorParts['source'] = {
  token: () => 'access',
  ensure: async () => 'access',
  isLeaving: () => false,
  signOutHasBegun: () => false,
};
const ANSWER = { token: 't', powersync_url: 'https://sync.example', expires_at: NOW / 1000 + 300 };

function connectorWith(more: Partial<SyncTokenConnectorParts>) {
  return createSyncTokenConnector({
    tokenEndpoint: 'https://site.example/api/sync/token',
    source: SOURCE,
    request: async () => Response.json(ANSWER),
    readers: [],
    now: () => NOW,
    ...more,
  });
}

test('a valid response reaches the sync client after every reader has accepted it', async () => {
  const read: unknown[] = [];
  const sent: unknown[] = [];
  const connector = connectorWith({
    readers: [async (answer) => void read.push(answer)],
    async request(address, { headers }) {
      sent.push(address, headers.Authorization);
      // The sync client refuses an address that ends with "/".
      return Response.json({ ...ANSWER, powersync_url: 'https://sync.example/' });
    },
  });
  expect(await connector.fetchCredentials()).toEqual({
    endpoint: 'https://sync.example',
    token: 't',
    expiresAt: new Date(NOW + 300_000),
  });
  expect(read).toMatchObject([{ token: 't' }]);
  expect(sent).toEqual(['https://site.example/api/sync/token', 'Bearer access']);
});

test('a refusal, a response of another shape and a wrong clock make the fetch fail, and without a sign-in nothing is sent', async () => {
  // In the last two cases the token expires exactly at `NOW`, which already counts as expired.
  // With a `Date` header the error is `NOW` minus that time, 420000 ms. Without one, the issue
  // time is taken as the expiry minus the 5 minutes of a token's life, which gives 300000 ms.
  const answers: [Response, string][] = [
    [Response.json({}, { status: 403 }), 'The Sync Token was refused with status 403.'],
    [new Response('<html>'), 'The Sync Token answer has a wrong shape.'],
    [Response.json({ ...ANSWER, expires_at: '9999999999' }), 'The Sync Token answer has a wrong shape.'],
    [
      Response.json(
        { ...ANSWER, expires_at: NOW / 1000 },
        { headers: { Date: new Date(NOW - 420_000).toUTCString() } },
      ),
      "This computer's clock is fast by 420000 ms.",
    ],
    [Response.json({ ...ANSWER, expires_at: NOW / 1000 }), "This computer's clock is fast by 300000 ms."],
  ];
  for (const [response, message] of answers)
    await expect(connectorWith({ request: async () => response }).fetchCredentials()).rejects.toThrow(
      message,
    );

  const signedOut = connectorWith({
    source: { ...SOURCE, token: () => null, ensure: async () => null },
    // The message differs from the expected one, so a request that went out could not pass for the
    // right failure.
    request: () => Promise.reject(new Error('sent')),
  });
  await expect(signedOut.fetchCredentials()).rejects.toThrow('No Message Token is held.');
  const signingOut = connectorWith({
    source: { ...SOURCE, signOutHasBegun: () => true },
    request: () => Promise.reject(new Error('sent')),
  });
  await expect(signingOut.fetchCredentials()).rejects.toThrow('The sign-out has begun.');
});

test('if the computer slept during the fetch, its clock does not count as wrong', async () => {
  // One entry for each reading of the clock: at the start, after the response and at the last
  // expiry check. The token ends at 1300000, after the first reading but before the third,
  // 4600000. Another `now()` call in the connector would shift these.
  const times = [NOW, NOW, NOW + 3_600_000];
  const slept = connectorWith({ now: () => times.shift() ?? NOW + 3_600_000 });
  await expect(slept.fetchCredentials()).rejects.toThrow('The Sync Token had already ended when it came.');
});

test('if the site sets a time for the next try, no request is sent before it', async () => {
  let time = NOW;
  let asked = 0;
  const connector = connectorWith({
    now: () => time,
    request: async () =>
      ++asked === 1
        ? Response.json({}, { status: 503, headers: { 'Retry-After': '120' } })
        : Response.json({ ...ANSWER, expires_at: time / 1000 + 300 }),
  });
  await expect(connector.fetchCredentials()).rejects.toThrow('status 503');
  // 119 s is still inside the 120 s pause, and the 2 s added below end it.
  time += 119_000;
  await expect(connector.fetchCredentials()).rejects.toThrow('asked to wait');
  expect(asked).toBe(1);
  time += 2000;
  await connector.fetchCredentials();
});

// The minutes add up to 0, 9 and 11. Without a renewed token, one request goes out and starts a
// pause of 10 minutes, so minute 9 sends nothing. With one, each fetch sends twice and leaves no
// pause.
test.each([
  ['the site refuses to renew the sign-in', null, [1, 1, 2]],
  ['the renewal gets no response', 'access', [2, 4, 6]],
])('if the token is refused and %s, the next try comes at the right time', async (_, renewed, counts) => {
  let time = NOW;
  let asked = 0;
  const connector = connectorWith({
    now: () => time,
    source: { ...SOURCE, ensure: async (options) => (options?.refusedToken ? renewed : 'access') },
    async request() {
      asked++;
      return Response.json({}, { status: 401 });
    },
  });
  const seen: number[] = [];
  for (const minutes of [0, 9, 2]) {
    time += minutes * 60_000;
    await expect(connector.fetchCredentials()).rejects.toThrow();
    seen.push(asked);
  }
  expect(seen).toEqual(counts);
});

test('a request without a response ends after some time, so that the sync client asks again', async () => {
  const limit = new AbortController();
  // Replaces the 30 s timer with a signal that the test aborts itself.
  const timeout = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(limit.signal);
  onTestFinished(() => timeout.mockRestore());
  const silent = connectorWith({
    request: (_, { signal }) =>
      new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(signal.reason))),
  });
  const fetched = silent.fetchCredentials();
  // The abort must come after `request` has added its listener, or the event is missed and the
  // promise never settles.
  await vi.waitFor(() => expect(timeout).toHaveBeenCalled());
  limit.abort(new Error('No response.'));
  await expect(fetched).rejects.toThrow('No response.');
});
