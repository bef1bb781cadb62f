/*
 * Tests the config loader against a fake client, stored copy, connection and token, with no
 * network. It covers how loads share a request and when the stored copy may stand in for the
 * site's answer.
 */
import { expect, test } from 'vitest';
import { HttpError } from '../http/http-client';
import type { OwnerCopy } from '../web/owner-copy/owner-copy';
import type { ClientConfig } from './chat-config';
import { createChatConfigLoader } from './chat-config-loader';

function loaderOver({
  online = true,
  kept = null as ClientConfig | null,
  fails = null as Error | null,
} = {}) {
  // Holds the resolve function of each open request, so a test decides when the site answers and
  // can count the requests. With `fails` set, the call rejects at once and nothing is added.
  const requests: ((answer: ClientConfig) => void)[] = [];
  const written: ClientConfig[] = [];
  const copy: OwnerCopy<ClientConfig> = {
    // Only the owner named by the token below has a copy, so a read for another id would find
    // nothing.
    read: async (ownerId) => (ownerId === 'lin' ? kept : null),
    beginWrite: () => async (value) => void written.push(value),
    clear: async () => {},
  };
  const loader = createChatConfigLoader({
    http: {
      json: <Answer>() =>
        fails ? Promise.reject(fails) : new Promise<Answer>((resolve) => requests.push(resolve as never)),
    },
    copy,
    connectivity: { isOnline: () => online },
    tokens: {
      current: () => ({ accessToken: 'a', refreshToken: 'r', expiresAt: 0, ownerId: 'lin' }),
      token: () => 'a',
    },
  });
  return { loader, requests, written };
}

test('simultaneous loads share one request but keep their own start message, and a later load sends another', async () => {
  const { loader, requests, written } = loaderOver();
  const both = Promise.all([loader.load({ initMessage: '一' }), loader.load({ initAgent: '二' })]);
  // `both` must not be awaited before the request is answered, or the test would wait forever.
  expect(requests).toHaveLength(1);
  requests[0]!({ currentUserId: 'lin' });
  const [one, two] = await both;
  expect([one.initMessage, one.initAgent, two.initMessage, two.initAgent]).toEqual([
    '一',
    undefined,
    undefined,
    '二',
  ]);
  // The answer is stored once for the two loads, and without either start message.
  expect(written).toEqual([{ currentUserId: 'lin' }]);

  // The shared request was forgotten when it settled, so this load sends its own. It is never
  // answered, hence the `void`.
  void loader.load();
  expect(requests).toHaveLength(2);
});

test('the stored config is used while the site cannot be reached, but not if the site refuses', async () => {
  const kept = { currentUserId: 'lin', apiBaseUrl: 'kept' };
  const offline = loaderOver({ online: false, kept });
  expect(await offline.loader.load()).toMatchObject({ apiBaseUrl: 'kept', isFromDevice: true });
  expect(offline.requests).toHaveLength(0);

  // `fetch` rejects with a TypeError when the network fails, which counts as not reaching the
  // site. An HttpError, as in the last case, is an answer from the site, so it is passed on
  // unchanged even though a copy is kept.
  const cut = new TypeError('Failed to fetch');
  expect((await loaderOver({ kept, fails: cut }).loader.load()).apiBaseUrl).toBe('kept');
  await expect(loaderOver({ fails: cut }).loader.load()).rejects.toThrow(
    'The chat config can not be read, and none is kept.',
  );
  const refused = new HttpError(403, 'no');
  await expect(loaderOver({ kept, fails: refused }).loader.load()).rejects.toBe(refused);
});
