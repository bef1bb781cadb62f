import * as v from 'valibot';
import { endpoint } from '../http/endpoint';
import { isFilledText } from '../text/is-filled-text';

const tokenText = v.custom<string>(isFilledText);

export const tokenEndpoints = {
  /** The site accepts a code only once. */
  issue: endpoint({
    method: 'POST',
    path: '/oauth/token',
    body: v.variant('grant_type', [
      v.object({
        grant_type: v.literal('authorization_code'),
        client_id: v.string(),
        redirect_uri: v.string(),
        code: v.string(),
        code_verifier: v.string(),
      }),
      v.object({ grant_type: v.literal('refresh_token'), client_id: v.string(), refresh_token: v.string() }),
    ]),
    whenLost: 'unsure',
    answer: v.object({ access_token: tokenText, refresh_token: tokenText, expires_in: v.number() }),
  }),
  /** Invalidates the access token with which the request is sent, and its refresh token. */
  revoke: endpoint({
    method: 'DELETE',
    path: '/api/message/token',
    whenLost: 'again',
    answer: 'none',
  }),
  /** Returns a token for the sync service. */
  issueForSync: endpoint({
    method: 'GET',
    path: '/api/sync/token',
    answer: v.object({
      token: v.string(),
      powersync_url: v.string(),
      /** In seconds since the epoch. */
      expires_at: v.number(),
      /** The pages that the person may open, as a `PageReach`. It is not checked here. */
      reach: v.optional(v.unknown()),
    }),
  }),
};
