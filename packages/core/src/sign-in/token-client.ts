import * as v from 'valibot';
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

/** These requests go around the page's `HttpClient`, which itself depends on the tokens. */
export function createTokenClient({ baseUrl, fetch, now }: TokenClientParts): TokenClient {
  const askForTokens = async (body: v.InferInput<typeof issueTokens.body>): Promise<TokenAnswer> => {
    let response: Response;
    try {
      response = await fetch(baseUrl + issueTokens.path, {
        method: issueTokens.method,
        headers: { ...HEADERS, 'Content-Type': 'application/json' },
        body: JSON.stringify(body),
      });
    } catch {
      return { ok: false, refused: false };
    }
    if (!response.ok) return { ok: false, refused: isRefusal(response.status) };

    return { ok: true, tokens: readIssuedTokens(await response.json(), now()) };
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
        await fetch(baseUrl + revokeTokens.path, {
          method: revokeTokens.method,
          headers: { ...HEADERS, Authorization: `Bearer ${accessToken}` },
          // A sign-out leaves the page at once. On a slow line the site would never hear of it.
          keepalive: true,
        });
      } catch (error) {
        console.warn('[sign-in] revoke failed:', error);
      }
    },
  };
}

/** Throws for any other answer, which must not take the place of a sign-in that is kept. */
function readIssuedTokens(answer: unknown, now: number): IssuedTokens {
  if (!v.is(issueTokens.answer, answer)) throw new Error('The token answer does not have its shape.');
  const { access_token, refresh_token, expires_in } = answer;
  return { accessToken: access_token, refreshToken: refresh_token, expiresAt: now + expires_in * 1000 };
}

const HEADERS = { Accept: 'application/json', 'X-Requested-With': 'XMLHttpRequest' };

/** A 426 turns the build away and a 429 the moment: neither says anything about the sign-in. */
const isRefusal = (status: number) => status >= 400 && status < 500 && status !== 426 && status !== 429;
