import { bytesToBase64Url } from './base64-url';
import type { PkceCrypto } from './standard-pkce-crypto';

export interface SignInTarget {
  clientId: string;
  /** The address to which the site redirects after the sign-in. */
  redirectUri: string;
}

/** The data of one sign-in: the address to open in the browser, and the values for checking the result. */
export interface PkceLogin {
  verifier: string;
  state: string;
  authorizationUrl: string;
}

export interface PkceRequests {
  target: SignInTarget;
  scopes: readonly string[];
  /** Returns a new verifier and state each time. */
  create(): Promise<PkceLogin>;
}

export interface PkceRequestOptions {
  target: SignInTarget;
  baseUrl: string;
  scopes: readonly string[];
  crypto: PkceCrypto;
  prompt?: string;
}

export function createPkceRequests(options: PkceRequestOptions): PkceRequests {
  const { target, baseUrl, scopes, crypto, prompt } = options;
  return {
    target,
    scopes,
    async create() {
      const verifier = bytesToBase64Url(crypto.randomBytes(48));
      const state = bytesToBase64Url(crypto.randomBytes(24));
      const query = new URLSearchParams({
        client_id: target.clientId,
        redirect_uri: target.redirectUri,
        response_type: 'code',
        scope: scopes.join(' '),
        state,
        code_challenge: bytesToBase64Url(await crypto.sha256(verifier)),
        code_challenge_method: 'S256',
        ...(prompt !== undefined && { prompt }),
      });
      return { verifier, state, authorizationUrl: `${baseUrl}/oauth/authorize?${query}` };
    },
  };
}

export type AuthorizationResult = { ok: true; code: string } | { ok: false; error: string };

/**
 * Reads the result of a sign-in from the query of the redirect. The state is checked first, so that a forged redirect
 * is refused.
 */
export function readAuthorizationResult(query: string, expectedState: string): AuthorizationResult {
  const answer = new URLSearchParams(query);
  if (answer.get('state') !== expectedState) return { ok: false, error: 'state_mismatch' };
  const error = answer.get('error');
  if (error) return { ok: false, error };
  const code = answer.get('code');
  return code ? { ok: true, code } : { ok: false, error: 'missing_code' };
}
