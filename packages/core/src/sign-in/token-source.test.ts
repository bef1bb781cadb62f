/*
 * Tests the token source as several pages of one device would use it. `computer` holds what the
 * pages share: the stored tokens, the clock, the memo, the lock and a fake site. Each call of
 * `page` builds a token source with its own state in memory, so two pages can disagree until one
 * reads the store again. Tests move `device.now` by hand and hold back answers of the site or the
 * store, which places a clear, a refusal or a second caller at an exact stage of a renewal.
 */
import { expect, test, vi } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import type { PageLocks } from '../platform/platform-interfaces';
import { bytesToBase64Url } from './base64-url';
import type { PkceRequests } from './pkce-requests';
import { unguardedSignIn } from './sign-in-guard';
import { createMemorySignInMemo } from './sign-in-memo';
import type { TokenAnswer, TokenClient } from './token-client';
import {
  createTokenSource,
  LEAVING_MS,
  RENEW_BEFORE_MS,
  RENEWAL_PATIENCE_MS,
  SIGN_IN_AGAIN_AFTER_MS,
  SignInNotStored,
  type SignInOpener,
  type TokenSet,
  type TokenSourceParts,
} from './token-source';

const NOW = Date.UTC(2026, 6, 15);
const HOUR = 3_600_000;

/**
 * Builds an unsigned token whose payload can be decoded. The scopes in it decide whether one is
 * missing, and the id makes every token recognisable in the assertions. The subject is not ASCII,
 * so the payload has to be encoded and decoded as UTF-8.
 */
const jwt = (id: string, scopes = ['workspace']) => {
  const claims = JSON.stringify({ sub: '林', aud: 'desktop', scopes, jti: id });
  return `head.${bytesToBase64Url(new TextEncoder().encode(claims))}.${id}`;
};
const issued = (id: string, scopes?: string[]) => ({
  accessToken: jwt(id, scopes),
  refreshToken: `refresh ${id}`,
  expiresAt: NOW + HOUR,
});
/**
 * `leftMs` counts from `NOW`, not from `device.now`. A set with `HOUR` left has therefore expired
 * once a test has moved the clock by an hour.
 */
const setOf = (id: string, leftMs: number, scopes?: string[]): TokenSet => ({
  ...issued(id, scopes),
  expiresAt: NOW + leftMs,
  ownerId: '林',
});
const ok = (id: string, scopes?: string[]): TokenAnswer => ({ ok: true, tokens: issued(id, scopes) });

/** A computer with a stored sign-in, on which several pages can be opened. */
function computer(kept: TokenSet | null) {
  // The end of the queue. Work starts after the work before it has settled, whichever page asked.
  // The caller still gets a failure through `answer`, but the queue continues from a promise that
  // cannot reject, so one failure does not block the pages behind it.
  let turn: Promise<unknown> = Promise.resolve();
  const lock: Pick<PageLocks, 'run'> = {
    run(_name, work) {
      const answer = turn.then(work);
      turn = answer.catch(() => {});
      return answer;
    },
  };
  const device = {
    kept,
    now: NOW,
    memo: createMemorySignInMemo(),
    open: vi.fn<SignInOpener['open']>(async () => ({ ok: false, error: 'login_screen_only' })),
    site: {
      exchangeCode: vi.fn<TokenClient['exchangeCode']>(async () => ok('signed-in')),
      refresh: vi.fn<TokenClient['refresh']>(async () => ok('renewed')),
      revoke: vi.fn<TokenClient['revoke']>(async () => {}),
    },
    store: {
      // Reads `device.kept` at the time of the call, so a test can assign it to act as another
      // page that has stored tokens.
      read: async () => device.kept,
      write: async (set: TokenSet) => void (device.kept = set),
      clear: async () => void (device.kept = null),
    },
    page(more: Partial<TokenSourceParts> = {}) {
      const pkceRequests: PkceRequests = {
        target: { clientId: 'desktop', redirectUri: 'http://127.0.0.1/back' },
        scopes: ['workspace'],
        create: async () => ({ verifier: 'verifier', state: 'state', authorizationUrl: 'https://site/' }),
      };
      return createTokenSource({
        store: device.store,
        opener: { open: device.open },
        lock,
        tokenClient: device.site,
        now: () => device.now,
        pkceRequests,
        memo: device.memo,
        guard: unguardedSignIn,
        ...more,
      });
    },
  };
  return device;
}

test('tokens are renewed once for all callers and pages, and only in the last five minutes', async () => {
  // One millisecond more than the limit is left, so neither `ensure` nor `start` may renew. The
  // step of the clock below reaches exactly `RENEW_BEFORE_MS`, which already counts as due.
  const device = computer(setOf('old', RENEW_BEFORE_MS + 1));
  const [first, second] = [device.page(), device.page()];
  expect(await first.ensure()).toBe(jwt('old'));
  await second.start();
  expect(device.site.refresh).not.toHaveBeenCalled();

  device.now += 1;
  // Twenty calls from two pages may cause one request. The callers of a page have to share its
  // renewal, and the other page has to find the new tokens in the store instead of using the old
  // refresh token again.
  const asked = [...Array(10)].flatMap(() => [first.ensure(), second.ensure()]);
  expect(new Set(await Promise.all(asked))).toEqual(new Set([jwt('renewed')]));
  expect(device.site.refresh.mock.calls).toEqual([[{ clientId: 'desktop', refreshToken: 'refresh old' }]]);
  expect([first.token(), second.token(), device.kept?.ownerId]).toEqual([
    jwt('renewed'),
    jwt('renewed'),
    '林',
  ]);
});

test('a refused token is renewed even if it has not expired, but not if it was already replaced', async () => {
  const device = computer(setOf('old', HOUR));
  const page = device.page();
  expect(await page.ensure({ refusedToken: jwt('old') })).toBe(jwt('renewed'));
  // The refused token is no longer the current one, so the current one is returned without a
  // request.
  expect(await page.ensure({ refusedToken: jwt('old') })).toBe(jwt('renewed'));
  expect(device.site.refresh).toHaveBeenCalledOnce();

  // This page starts with an outdated copy, while the store already holds the renewed tokens.
  // After the refusal it has to take those from the store, so the count of requests stays at one.
  const readBefore = device.page({ readAhead: Promise.resolve(setOf('old', HOUR)) });
  expect(await readBefore.ensure()).toBe(jwt('old'));
  expect(await readBefore.ensure({ refusedToken: jwt('old') })).toBe(jwt('renewed'));
  expect(device.site.refresh).toHaveBeenCalledOnce();
});

test('a clear has priority over a renewal at any stage', async () => {
  // First, the tokens are cleared during the request to the site.
  const device = computer(setOf('old', 0));
  const page = device.page();
  await page.start();
  let answer: ((answer: TokenAnswer) => void) | undefined;
  device.site.refresh.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const renewal = page.ensure();
  // The clear must come while the request is open. Without this wait, it could come before the
  // renewal has asked the site.
  await expect.poll(() => device.site.refresh).toHaveBeenCalled();
  // Has to finish although the renewal is still waiting. A clear that queued behind the renewal
  // would never end here, because the answer is given afterwards.
  await page.clear();
  answer!(ok('late'));
  expect({ renewal: await renewal, kept: device.kept, current: page.current() }).toEqual({
    renewal: null,
    kept: null,
    current: null,
  });
  // The site has issued these tokens although the device no longer wants them. Unless they are
  // revoked, they would stay valid with nobody holding them.
  expect(device.site.revoke).toHaveBeenCalledWith(jwt('late'));

  // Then, they are cleared while the new tokens are being stored, which ends after the clear.
  const slow = computer(setOf('old', 0));
  let finishWrite: (() => void) | undefined;
  const store = {
    ...slow.store,
    write: (set: TokenSet) =>
      new Promise<void>((resolve) => {
        // The late write puts tokens back into a store that was already cleared. The renewal has
        // to notice the clear after its write and remove them again, or the person would be signed
        // in once more.
        finishWrite = () => {
          slow.kept = set;
          resolve();
        };
      }),
  };
  const slowPage = slow.page({ store });
  const slowRenewal = slowPage.ensure();
  await expect.poll(() => finishWrite).toBeDefined();
  await slowPage.clear();
  finishWrite!();
  expect({ slowRenewal: await slowRenewal, kept: slow.kept, current: slowPage.current() }).toEqual({
    slowRenewal: null,
    kept: null,
    current: null,
  });
  expect(slow.site.revoke).toHaveBeenCalledWith(jwt('renewed'));
});

test('a read right after a clear does not restore the tokens', async () => {
  const device = computer(setOf('old', HOUR));
  let forget = () => {};
  const store = {
    ...device.store,
    // The old tokens stay readable until `forget` is called, so an `ensure` that read the store
    // too early would still find them.
    clear: () =>
      new Promise<void>((resolve) => {
        forget = () => {
          device.kept = null;
          resolve();
        };
      }),
  };
  const page = device.page({ store });
  await page.start();
  const cleared = page.clear();
  const next = page.ensure();
  // Gives `ensure` a chance to read before the tokens are deleted. By now the clear must have
  // reached the store, because until then `forget` does nothing and `cleared` would never resolve.
  await Promise.resolve();
  forget();
  await cleared;
  expect({ next: await next, current: page.current() }).toEqual({ next: null, current: null });
});

test('only a refusal ends a sign-in, unless another page has stored new tokens', async () => {
  // A minute is left: little enough for a renewal to be due, but the old token can still be used
  // if it fails.
  const device = computer(setOf('old', 60_000));
  const page = device.page();
  device.site.refresh.mockResolvedValueOnce({ ok: false, refused: false });
  expect(await page.ensure()).toBe(jwt('old'));
  expect(device.open).not.toHaveBeenCalled();

  // Another page stores its tokens while this request is open. After the refusal, the page has to
  // look at the store before it treats the sign-in as ended.
  device.site.refresh.mockImplementationOnce(async () => {
    device.kept = setOf('elsewhere', HOUR);
    return { ok: false, refused: true };
  });
  expect(await page.ensure()).toBe(jwt('elsewhere'));
  expect(device.open).not.toHaveBeenCalled();

  // The site may only refuse because the response to an earlier renewal was lost.
  device.now += HOUR - 60_000;
  device.site.refresh.mockClear().mockResolvedValue({ ok: false, refused: true });
  // The tokens from elsewhere have one minute left, so a renewal is due and is refused. The token
  // stays usable until it expires, and the second call does not ask the site again.
  expect([await page.ensure(), await page.ensure()]).toEqual([jwt('elsewhere'), jwt('elsewhere')]);
  expect(device.site.refresh).toHaveBeenCalledOnce();
  expect(device.open).not.toHaveBeenCalled();

  // Now the site has also refused the access token, so nothing usable is left and a sign-in is
  // opened. The stored tokens stay, because this opener does not complete one.
  expect(await page.ensure({ refusedToken: jwt('elsewhere') })).toBeNull();
  expect(device.open).toHaveBeenCalledOnce();
  expect(device.kept?.accessToken).toBe(jwt('elsewhere'));
});

test('while a renewal gets no response, the old token is used as long as it is valid', async () => {
  const device = computer(setOf('old', RENEW_BEFORE_MS));
  const timers = createHandTimers();
  const [first, second] = [device.page({ timers }), device.page({ timers })];
  await Promise.all([first.start(), second.start()]);
  let answer = (_answer: TokenAnswer) => {};
  device.site.refresh.mockImplementation(() => new Promise((resolve) => (answer = resolve)));

  const asked = [first.ensure(), second.ensure()];
  await expect.poll(() => device.site.refresh).toHaveBeenCalledOnce();
  await timers.pass(RENEWAL_PATIENCE_MS);
  // The third call starts after the patience has run out and gets the old token without any more
  // time passing.
  expect(await Promise.all([...asked, first.ensure()])).toEqual([jwt('old'), jwt('old'), jwt('old')]);

  // A request whose old token was refused must wait.
  const refused = first.ensure({ refusedToken: jwt('old') });
  // The renewal went on in the background after the callers had received the old token. Its result
  // reaches the second page too, although that page does not call `ensure` again.
  answer(ok('renewed'));
  expect(await refused).toBe(jwt('renewed'));
  await expect.poll(() => second.token()).toBe(jwt('renewed'));
  expect(device.site.refresh).toHaveBeenCalledOnce();
});

test('a missing scope is requested once, and again only if the site did not respond', async () => {
  const device = computer(setOf('old', HOUR, []));
  const page = device.page();
  device.open.mockResolvedValueOnce({ ok: false, error: 'no_answer' });
  expect(await page.ensure()).toBe(jwt('old', []));
  // One millisecond before the end of the wait, so the sign-in must not be opened a second time.
  device.now += SIGN_IN_AGAIN_AFTER_MS - 1;
  await page.ensure();
  expect(device.open).toHaveBeenCalledOnce();

  // The site signs the person in but still leaves the scope out, so it is not requested again.
  device.now += 1;
  device.open.mockResolvedValueOnce({ ok: true, code: 'code' });
  device.site.exchangeCode.mockResolvedValueOnce(ok('poor', []));
  expect(await page.ensure()).toBe(jwt('poor', []));
  device.now += SIGN_IN_AGAIN_AFTER_MS;
  expect(await page.ensure()).toBe(jwt('poor', []));
  expect(device.open).toHaveBeenCalledTimes(2);
});

test('after a page was redirected to the sign-in, it does not open another one for some time', async () => {
  const device = computer(null);
  const page = device.page();
  device.open.mockResolvedValue({ ok: false, error: 'leaving' });
  expect(await page.ensure()).toBeNull();
  // The last millisecond in which the page counts as leaving. At exactly `LEAVING_MS` a sign-in
  // may be opened again, in case the page is still there.
  device.now += LEAVING_MS - 1;
  expect([await page.ensure(), page.isLeaving()]).toEqual([null, true]);
  expect(device.open).toHaveBeenCalledOnce();
  device.now += 1;
  await page.ensure();
  expect(device.open).toHaveBeenCalledTimes(2);
});

test('listeners are told of a sign-in after it was stored, and not after a sign-out has begun', async () => {
  const device = computer(null);
  const page = device.page();
  // Compares the store with the page's tokens at the moment of the call, which fails if listeners
  // are told before the write has ended.
  const heard = vi.fn(() => expect(device.kept).toEqual(page.current()));
  page.onSignIn(heard);
  expect(await page.finishSignIn('code', 'verifier', 'http://127.0.0.1:5000/back')).toBe(jwt('signed-in'));
  expect(device.site.exchangeCode).toHaveBeenCalledWith({
    clientId: 'desktop',
    redirectUri: 'http://127.0.0.1:5000/back',
    code: 'code',
    verifier: 'verifier',
  });
  page.beginSignOut();
  // Adds the listener again after the sign-out has begun. The count stays at one, so neither the
  // earlier nor the later registration is called.
  page.onSignIn(heard);
  await page.finishSignIn('code', 'verifier');
  expect(heard).toHaveBeenCalledOnce();
});

test('a sign-in that the device cannot store is revoked at the site', async () => {
  const device = computer(null);
  const write = () => Promise.reject(new Error('no keyring'));
  const page = device.page({ store: { ...device.store, write } });
  await expect(page.finishSignIn('code', 'verifier')).rejects.toThrow(SignInNotStored);
  // The page must not keep tokens in memory that the store lacks, and the site must not keep them
  // valid.
  expect([page.current(), device.site.revoke.mock.calls]).toEqual([null, [[jwt('signed-in')]]]);
});

test('the guard decides whether stored tokens may be used', async () => {
  const device = computer(setOf('old', HOUR));
  const verify = vi.fn(async () => 'stale' as const);
  const stalePage = device.page({ guard: { ...unguardedSignIn, verify } });
  expect({ ensure: await stalePage.ensure(), token: stalePage.token() }).toEqual({
    ensure: null,
    token: null,
  });
  // The store already holds the other person's tokens in this case, so a stale page may drop its
  // own copy but must leave the store alone.
  expect(device.kept).not.toBeNull();

  const changed = { ...unguardedSignIn, verify: async () => 'changed' as const };
  expect(await device.page({ guard: changed }).ensure()).toBeNull();
  expect(device.kept).toBeNull();
});

test('revoking needs a valid access token, and tokens that are renewed for it are not stored', async () => {
  const device = computer(setOf('old', HOUR));
  await device.page().revoke();
  device.now += HOUR;
  await device.page().revoke();
  device.site.refresh.mockRejectedValueOnce(new SyntaxError('no JSON'));
  await device.page().revoke();
  // The first revoke uses the valid token. An hour later that token has expired, so the second
  // renews first and revokes the result. In the third the renewal fails, and the old token is sent
  // anyway.
  expect(device.site.revoke.mock.calls).toEqual([[jwt('old')], [jwt('renewed')], [jwt('old')]]);
  expect(device.kept?.accessToken).toBe(jwt('old'));

  // Like a sign-out: the device deletes its tokens at once, and the site is still told.
  const page = device.page();
  // Not awaited, so the clear deletes the tokens during the revoke, which still has to send the
  // token it started with. The last revoke below finds nothing stored and sends nothing.
  const told = page.revoke();
  await page.clear();
  expect(device.kept).toBeNull();
  await told;
  expect(device.site.revoke).toHaveBeenCalledTimes(4);
  await device.page().revoke();
  expect(device.site.revoke).toHaveBeenCalledTimes(4);
});

test('no other renewal runs during a revoke, because nobody would revoke its tokens', async () => {
  const device = computer(setOf('old', 0));
  const page = device.page();
  await page.start();
  let renew = (_answer: TokenAnswer) => {};
  device.site.refresh.mockReturnValueOnce(new Promise((resolve) => (renew = resolve)));
  const revoked = page.revoke();
  await vi.waitFor(() => expect(device.site.refresh).toHaveBeenCalledOnce());

  // Returns the expired token instead of waiting for or starting a renewal. New tokens from a
  // second renewal would outlive the sign-out.
  expect(await page.ensure()).toBe(jwt('old'));
  renew(ok('renewed'));
  await revoked;
  // The block remains after the revoke has ended: even a refused token causes no further renewal
  // on this page.
  expect(await page.ensure({ refusedToken: jwt('old') })).toBe(jwt('old'));
  expect(device.site.refresh).toHaveBeenCalledOnce();
  expect(device.site.revoke.mock.calls).toEqual([[jwt('renewed')]]);
});
