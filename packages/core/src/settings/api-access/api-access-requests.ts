import * as v from 'valibot';
import { call, endpoint } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { listAddress } from '../../list-table/list-requests';
import { ACCESS_SCOPES, type NewPersonalToken, PERSONAL_TOKEN_LIFETIMES } from './personal-token';

export const PERSONAL_TOKENS = '/settings/api/personal-tokens';
export const PERSONAL_TOKEN_LIST_ADDRESS = listAddress(PERSONAL_TOKENS);
export const CLIENT_SIGN_IN_LIST_ADDRESS = listAddress('/settings/api/client-sign-ins');

const valuesOf = <Value extends string>(options: readonly { value: Value }[]) =>
  options.map(({ value }) => value);

export const makePersonalTokenEndpoint = endpoint({
  method: 'POST',
  path: PERSONAL_TOKENS,
  body: v.object({
    name: v.string(),
    scopes: v.array(v.picklist(valuesOf(ACCESS_SCOPES))),
    lifetime: v.picklist(valuesOf(PERSONAL_TOKEN_LIFETIMES)),
  }),
  // A token that was made without a response stays in the list, but nobody can see its text any more.
  whenLost: 'unsure',
  answer: v.object({ token: v.string() }),
});

/** Returns the token itself, which the site sends only once. */
export const makePersonalToken = async (
  http: Pick<HttpClient, 'json'>,
  body: NewPersonalToken,
): Promise<string> => (await call(http, makePersonalTokenEndpoint, { body })).token;
