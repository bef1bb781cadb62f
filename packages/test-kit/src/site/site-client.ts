/*
 * Signs a person in by asking the site for tokens directly, then builds a token source and an HTTP
 * client around them. The token set lives in one variable inside `signInOn`, so each call has its
 * own session and nothing outlives it. The same `send` carries the token requests and the ordinary
 * ones, so a caller that replaces it controls both.
 */
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import { createHttpClient, type HttpClient } from '@velmora/core/http/http-client';
import { createPkceRequests } from '@velmora/core/sign-in/pkce-requests';
import { unguardedSignIn } from '@velmora/core/sign-in/sign-in-guard';
import { createMemorySignInMemo } from '@velmora/core/sign-in/sign-in-memo';
import { standardPkceCrypto } from '@velmora/core/sign-in/standard-pkce-crypto';
import { createTokenClient } from '@velmora/core/sign-in/token-client';
import { createTokenSource, type TokenSet, type TokenSource } from '@velmora/core/sign-in/token-source';

export interface SiteClient {
  tokens: TokenSource;
  http: HttpClient;
}

interface IssuedTokens {
  access_token: string;
  refresh_token: string;
  expires_in: number;
}

/** A practice site, either itself in Node or the `RemoteSite` of a test in Chromium. */
export interface SiteToSignInOn {
  address: string;
  /**
   * May return the tokens directly or as a promise, since a remote site can only answer
   * asynchronously. `signInOn` awaits either.
   */
  tokens: { signIn(personId: string): IssuedTokens | Promise<IssuedTokens> };
}

/** The program's real token source and HTTP client, signed in as one person of the site. */
export async function signInOn(
  site: SiteToSignInOn,
  personId: string,
  send: typeof fetch = (...request) => fetch(...request),
): Promise<SiteClient> {
  const issued = await site.tokens.signIn(personId);
  // `expires_in` counts seconds and `expiresAt` milliseconds: 3600 becomes now plus 3,600,000. The
  // time comes from this side's `Date.now`, the clock that the token source is also given, so a
  // site with a shifted clock does not distort it.
  let stored: TokenSet | null = {
    accessToken: issued.access_token,
    refreshToken: issued.refresh_token,
    expiresAt: Date.now() + issued.expires_in * 1000,
    ownerId: personId,
  };
  const tokens = createTokenSource({
    store: {
      read: async () => stored,
      // A set written later replaces the issued one, so the next read returns the newest tokens.
      write: async (set) => void (stored = set),
      clear: async () => void (stored = null),
    },
    opener: { open: async () => ({ ok: false, error: 'login_screen_only' }) },
    lock: { run: (_, work) => work() },
    tokenClient: createTokenClient({ baseUrl: site.address, fetch: send, now: Date.now }),
    now: Date.now,
    pkceRequests: createPkceRequests({
      target: { clientId: 'velmora-desktop', redirectUri: 'http://127.0.0.1/oauthredirect' },
      baseUrl: site.address,
      scopes: ['workspace'],
      crypto: standardPkceCrypto,
    }),
    memo: createMemorySignInMemo(),
    guard: unguardedSignIn,
  });
  await tokens.start();
  // Node has no `window`, so there the client gets no connectivity to follow.
  const connection = 'window' in globalThis ? createWebConnectivity() : undefined;
  return {
    tokens,
    http: createHttpClient({ baseUrl: site.address, tokens, fetch: send, connection }),
  };
}
