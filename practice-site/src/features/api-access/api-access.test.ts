/*
 * Checks access tokens from the outside: a client makes or revokes them through the site's own
 * endpoints and lists, and the tests then look at what a request with the token gets, or at the
 * stored rows. Each test opens a site of its own, so the row counts and list positions hold only
 * for what that test made.
 */
import { listEndpoint, sendRowCall } from '@velmora/core/list-table/list-requests';
import { call } from '@velmora/core/http/endpoint';
import {
  CLIENT_SIGN_IN_LIST_ADDRESS,
  makePersonalToken,
  makePersonalTokenEndpoint,
  PERSONAL_TOKEN_LIST_ADDRESS,
} from '@velmora/core/settings/api-access/api-access-requests';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { NewPersonalToken } from '@velmora/core/settings/api-access/personal-token';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';

const NEW: NewPersonalToken = { name: '報表', scopes: ['workspace'], lifetime: '30-days' };

test('a personal token gives access only to what its scopes name, until it is revoked or expires', async () => {
  const { site, http } = await openSite();
  const ask = async (token: string, path: string) =>
    (await fetch(site.address + path, { headers: { authorization: `Bearer ${token}` } })).status;
  const [usage, notices, assets] = [
    '/settings/api/usage',
    '/notification/api/notifications',
    '/media-editor/api/assets?page=1&per_page=30',
  ] as const;

  const token = await makePersonalToken(http, NEW);
  expect([await ask(token, usage), await ask(token, notices)]).toEqual([200, 200]);
  const narrow = await makePersonalToken(http, { ...NEW, scopes: ['push'] });
  // A valid token without the needed scope gets 403, while a revoked or expired one gets 401
  // further down. The two must stay distinct.
  expect([await ask(narrow, usage), await ask(narrow, notices), await ask(narrow, assets)]).toEqual([
    403, 200, 403,
  ]);
  expect(await ask(await makePersonalToken(http, { ...NEW, scopes: ['assets'] }), assets)).toBe(200);
  expect(JSON.stringify(site.tables.personalTokens.all())).not.toContain(token);

  const list = await call(http, listEndpoint(PERSONAL_TOKEN_LIST_ADDRESS));
  // The list's default order is newest first, so the last row is the first token made. The 401 for
  // `token` below depends on that.
  const revoke = list.outcome === 'page' ? list.data.at(-1)!._calls[0]! : null;
  await sendRowCall(http, revoke!);
  expect(await ask(token, usage)).toBe(401);
  // An end of 1 lies one millisecond after the epoch, long past. Null would mean that the token
  // never expires.
  for (const { id } of site.tables.personalTokens.all()) site.tables.personalTokens.patch(id, { endsAt: 1 });
  expect(await ask(narrow, notices)).toBe(401);
});

test('if the response with a new token was lost, no second one is made, because the first stays valid unseen', async () => {
  const { site, http } = await openSite();
  // The site carries out the request and only its response is lost, so the client can't tell
  // whether a token exists. A silent retry would leave two rows.
  site.disturb({ path: makePersonalTokenEndpoint.path, loseResponse: true, times: 1 });
  await expect(makePersonalToken(http, NEW)).rejects.toSatisfy(mayHaveBeenDone);
  expect(site.tables.personalTokens.all()).toHaveLength(1);
});

test('after a sign-in was revoked, its token is refused and cannot be renewed', async () => {
  const { site, http } = await openSite();
  // This is a second sign-in of the same person, beside the desktop one that `http` uses. Revoking
  // it must end both its access token and its refresh token.
  const other = site.tokens.signIn('lin', 'velmora-phone');
  const list = await call(http, listEndpoint(CLIENT_SIGN_IN_LIST_ADDRESS));
  const rows = list.outcome === 'page' ? list.data : [];
  expect(rows.map(({ name }) => name)).toEqual(
    expect.arrayContaining(['Velmora 手機程式', 'Velmora 桌面程式（你現在用的這個）']),
  );
  await sendRowCall(http, rows.find(({ name }) => name === 'Velmora 手機程式')!._calls[0]!);
  expect(site.tokens.personOf(other.access_token)).toBeNull();
  expect(site.tokens.renew({ refreshToken: other.refresh_token, clientId: 'velmora-phone' })).toBeNull();
});
