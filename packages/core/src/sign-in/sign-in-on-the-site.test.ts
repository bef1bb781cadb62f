/*
 * Runs complete sign-ins against a practice site, with the real HTTP client, token client and
 * cryptography in between. A login URL from `pkceRequests` goes to the site, the query of the
 * redirect is checked against the login's state, and the code is exchanged together with the same
 * login's verifier. The tokens then stay in memory, and `http` gets them from the token source for
 * its later calls. The second test ends at the redirect, because a cancelled login brings no code.
 */
import { pickPerson } from '@velmora/test-kit/site/pick-person';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../../../../practice-site/src/practice-site';
import { PRACTICE_CODE } from '../../../../practice-site/src/features/verification/feature';
import { call } from '../http/endpoint';
import { createHttpClient } from '../http/http-client';
import {
  checkEmailVerifyCode,
  checkPhoneVerifyCode,
  sendPhoneVerifyCode,
} from '../verification/verification-requests';
import { startUpDataEndpoint } from '../web/start-up/start-up-data';
import { createPkceRequests, readAuthorizationResult } from './pkce-requests';
import { unguardedSignIn } from './sign-in-guard';
import { createMemorySignInMemo } from './sign-in-memo';
import { standardPkceCrypto } from './standard-pkce-crypto';
import { createTokenClient } from './token-client';
import { createTokenSource, type TokenSet } from './token-source';

let site: PracticeSite;
// A new site for each test keeps changes to its tables, such as the patch of a person below, out
// of the next test.
beforeEach(async () => {
  site = await startPracticeSite();
});
afterEach(() => site.close());

function newClient() {
  const baseUrl = site.address;
  const pkceRequests = createPkceRequests({
    target: { clientId: 'velmora-desktop', redirectUri: 'http://127.0.0.1:5000/oauthredirect' },
    baseUrl,
    scopes: ['workspace'],
    crypto: standardPkceCrypto,
  });
  // Takes the place of the device's storage. It belongs to one call of `newClient`, so another
  // client starts signed out. No second page shares it, which is why the lock may run its work at
  // once.
  let kept: TokenSet | null = null;
  const tokens = createTokenSource({
    store: {
      read: async () => kept,
      write: async (set) => void (kept = set),
      clear: async () => void (kept = null),
    },
    opener: { open: async () => ({ ok: false, error: 'login_screen_only' }) },
    lock: { run: (_name, work) => work() },
    tokenClient: createTokenClient({ baseUrl, fetch, now: Date.now }),
    now: Date.now,
    pkceRequests,
    memo: createMemorySignInMemo(),
    guard: unguardedSignIn,
  });
  return { tokens, pkceRequests, http: createHttpClient({ baseUrl, tokens, fetch }) };
}

/** Signs a person in at the site, and returns the query of the redirect. */
const chooseOnTheSite = async (authorizationUrl: string, person: string) =>
  new URL(await pickPerson(authorizationUrl, person)).search;

test('a person signs in, confirms what the site asks for, and signs out', async () => {
  const { tokens, pkceRequests, http } = newClient();
  const login = await pkceRequests.create();
  const returned = readAuthorizationResult(
    await chooseOnTheSite(login.authorizationUrl, 'mail'),
    login.state,
  );
  if (!returned.ok) throw new Error(returned.error);
  expect(await tokens.finishSignIn(returned.code, login.verifier)).not.toBeNull();
  expect(tokens.current()?.ownerId).toBe('mail');

  const startUp = () => call(http, startUpDataEndpoint);
  expect(await startUp()).toMatchObject({ currentUser: { id: 'mail' }, emailVerified: false });
  expect(await checkEmailVerifyCode(http, '000000')).toMatchObject({ success: false });
  expect(await checkEmailVerifyCode(http, PRACTICE_CODE)).toMatchObject({ success: true });
  expect(await startUp()).toMatchObject({ emailVerified: true });

  // Changes the site's record directly, so the next start-up data would ask for a phone check
  // until the right code is confirmed.
  site.tables.people.patch('mail', { phoneVerificationRequired: true });
  expect(await sendPhoneVerifyCode(http, '')).toMatchObject({ success: false });
  expect(await sendPhoneVerifyCode(http, '+886912345678')).toMatchObject({ success: true });
  expect(await checkPhoneVerifyCode(http, PRACTICE_CODE)).toMatchObject({ success: true });
  expect(await startUp()).toMatchObject({ phoneVerificationRequired: false });

  await tokens.revoke();
  await expect(startUp()).rejects.toMatchObject({ status: 401 });
});

test('a person who cancels is not signed in', async () => {
  const login = await newClient().pkceRequests.create();
  const query = await chooseOnTheSite(login.authorizationUrl, '');
  // The state is compared before the error is read, so a cancelled login also has to return the
  // right state. Otherwise the result would be 'state_mismatch'.
  expect(readAuthorizationResult(query, login.state)).toEqual({ ok: false, error: 'access_denied' });
});
