import type * as v from 'valibot';
import { call } from '../http/endpoint';
import { WrongAnswerError } from '../http/request-failures';
import { createHttpClient, HttpError } from '../http/http-client';
import { issueTokens, revokeTokens } from './token-endpoints';

export interface IssuedTokens {
  accessToken: string;
  refreshToken: string;
  /** Milliseconds since the epoch. */
  expiresAt: number;
}

/** `refused`: the site turned the request down. Otherwise it may answer differently later. */
export type TokenAnswer = { ok: true; tokens: IssuedTokens } | { ok: false; refused: boolean };

export interface TokenClient {
  exchangeCode(grant: {
    clientId: string;
    redirectUri: string;
    code: string;
    verifier: string;
  }): Promise<TokenAnswer>;
  refresh(grant: { clientId: string; refreshToken: string }): Promise<TokenAnswer>;
  /** Signs an access token out, with its refresh token. Never fails. */
  revoke(accessToken: string): Promise<void>;
}

export interface TokenClientParts {
  baseUrl: string;
  fetch: typeof fetch;
  /** Milliseconds since the epoch. */
  now(): number;
}

/** The page's own `HttpClient` depends on the tokens, so these requests have one that carries none. */
export function createTokenClient({ baseUrl, fetch, now }: TokenClientParts): TokenClient {
  const http = createHttpClient({ baseUrl, fetch, tokens: { token: () => null, ensure: async () => null } });

  const askForTokens = async (body: v.InferInput<typeof issueTokens.body>): Promise<TokenAnswer> => {
    try {
      const { access_token, refresh_token, expires_in } = await call(http, issueTokens, { body });
      const expiresAt = now() + expires_in * 1000;
      return { ok: true, tokens: { accessToken: access_token, refreshToken: refresh_token, expiresAt } };
    } catch (error) {
      // An unreadable response must not take the place of a sign-in that is kept.
      if (error instanceof WrongAnswerError || error instanceof SyntaxError)
        throw new Error('The token answer does not have its shape.');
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
          // A sign-out leaves the page at once. On a slow line the site would never hear of it.
          keepalive: true,
        });
      } catch (error) {
        if (!(error instanceof HttpError)) console.warn('[sign-in] revoke failed:', error);
      }
    },
  };
}

/** These say nothing of the sign-in: the request was too slow, the build is too old, or it asks too often. */
const OTHER_REFUSALS = [408, 426, 429];

const isRefusal = (status: number) => status >= 400 && status < 500 && !OTHER_REFUSALS.includes(status);
