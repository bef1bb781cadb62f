import type * as v from 'valibot';
import { call } from '../http/endpoint';
import { WrongAnswerError } from '../http/request-failures';
import { createHttpClient, HttpError } from '../http/http-client';
import { issueTokens, revokeTokens } from './token-endpoints';

export interface IssuedTokens {
  accessToken: string;
  refreshToken: string;
  /** In milliseconds since the epoch. */
  expiresAt: number;
}

/** `refused` is true if the site refused the request. Otherwise, trying again later may succeed. */
export type TokenAnswer = { ok: true; tokens: IssuedTokens } | { ok: false; refused: boolean };

export interface TokenClient {
  exchangeCode(grant: {
    clientId: string;
    redirectUri: string;
    code: string;
    verifier: string;
  }): Promise<TokenAnswer>;
  refresh(grant: { clientId: string; refreshToken: string }): Promise<TokenAnswer>;
  /** Invalidates an access token and its refresh token. Never rejects. */
  revoke(accessToken: string): Promise<void>;
}

export interface TokenClientParts {
  baseUrl: string;
  fetch: typeof fetch;
  /** In milliseconds since the epoch. */
  now(): number;
}

/** Uses an `HttpClient` without tokens, because the page's own one depends on the result. */
export function createTokenClient({ baseUrl, fetch, now }: TokenClientParts): TokenClient {
  const http = createHttpClient({ baseUrl, fetch, tokens: { token: () => null, ensure: async () => null } });

  const askForTokens = async (body: v.InferInput<typeof issueTokens.body>): Promise<TokenAnswer> => {
    try {
      const { access_token, refresh_token, expires_in } = await call(http, issueTokens, { body });
      const expiresAt = now() + expires_in * 1000;
      return { ok: true, tokens: { accessToken: access_token, refreshToken: refresh_token, expiresAt } };
    } catch (error) {
      // An unreadable response must not replace a stored sign-in.
      if (error instanceof WrongAnswerError || error instanceof SyntaxError)
        throw new Error('The response with the tokens is invalid.');
      return { ok: false, refused: error instanceof HttpError && isRefusal(error.status) };
    }
  };

  return {
    exchangeCode: ({ clientId, redirectUri, code, verifier }) =>
      askForTokens({
        grant_type: 'authorization_code',
        client_id: clientId,
        redirect_uri: redirectUri,
        code,
        code_verifier: verifier,
      }),
    refresh: ({ clientId, refreshToken }) =>
      askForTokens({ grant_type: 'refresh_token', client_id: clientId, refresh_token: refreshToken }),
    async revoke(accessToken) {
      try {
        await call(http, revokeTokens, {
          headers: { Authorization: `Bearer ${accessToken}` },
          // After a sign-out the page is closed at once. Without this, a slow request would be cancelled.
          keepalive: true,
        });
      } catch (error) {
        if (!(error instanceof HttpError)) console.warn('[sign-in] revoke failed:', error);
      }
    },
  };
}

/**
 * These statuses say nothing about the sign-in: the request was too slow, the build is too old, or there were too many
 * requests.
 */
const OTHER_REFUSALS = [408, 426, 429];

const isRefusal = (status: number) => status >= 400 && status < 500 && !OTHER_REFUSALS.includes(status);
