import * as v from 'valibot';
import { endpoint } from '../http/endpoint';
import { isFilledText } from '../text/is-filled-text';

const Token = v.custom<string>(isFilledText);

/**
 * The site takes a refresh token again within 30 seconds, for a response that was lost. Later it refuses it, so the second
 * try must not wait for long.
 */
export const issueTokens = endpoint({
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
  whenLost: 'again',
  isUrgent: true,
  answer: v.object({ access_token: Token, refresh_token: Token, expires_in: v.number() }),
});

/** Ends the sign-in of the access token that the request bears. */
export const revokeTokens = endpoint({
  method: 'DELETE',
  path: '/api/message/token',
  whenLost: 'again',
  answer: 'none',
});

/** Hands out the token of the sync service. */
export const issueSyncToken = endpoint({
  method: 'GET',
  path: '/api/sync/token',
  answer: v.object({
    token: v.string(),
    powersync_url: v.string(),
    /** Seconds since the epoch. */
    expires_at: v.number(),
    /** What the person may see among the pages; each reader checks it for itself. */
    reach: v.optional(v.unknown()),
  }),
});
