/*
 * Keeps the sign-ins of a practice site in memory and turns one-time codes into signed access
 * tokens and random refresh tokens. A code from `newCode` is traded in `tradeCode`, which makes a
 * sign-in record; `issue` then puts that same record behind the access token's `jti` and behind
 * the refresh token. `renew` issues further tokens for the same record, so one `revoke` ends them
 * all together. `now` counts in milliseconds, while the claims inside a token count in seconds.
 */
import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto';

/** Seconds in which a refresh token that was just traded still answers: two windows may have sent it at once. */
const GRACE_SECONDS = 30;

export interface IssuedTokens {
  access_token: string;
  refresh_token: string;
  expires_in: number;
}

interface SignIn {
  personId: string;
  clientId: string;
  scopes: string[];
  revoked: boolean;
}

interface Code extends Omit<SignIn, 'revoked'> {
  redirectUri: string;
  challenge: string;
  endsAt: number;
}

export type SiteTokens = ReturnType<typeof createSiteTokens>;

/** The site's sign-ins: codes, access tokens and refresh tokens. The signing key is made at the start. */
export function createSiteTokens(options: { now(): number; accessSeconds(): number }) {
  const key = randomBytes(32);
  const codes = new Map<string, Code>();
  const refreshTokens = new Map<string, { signIn: SignIn; tradedAt: number | null }>();
  const accessTokens = new Map<string, SignIn>();

  const issue = (signIn: SignIn): IssuedTokens => {
    const seconds = options.accessSeconds();
    const id = randomBytes(12).toString('base64url');
    accessTokens.set(id, signIn);
    const refresh = randomBytes(32).toString('base64url');
    refreshTokens.set(refresh, { signIn, tradedAt: null });
    const issuedAt = Math.floor(options.now() / 1000);
    return {
      access_token: sign({
        sub: signIn.personId,
        aud: signIn.clientId,
        scopes: signIn.scopes,
        iat: issuedAt,
        exp: issuedAt + seconds,
        jti: id,
      }),
      refresh_token: refresh,
      expires_in: seconds,
    };
  };

  const sign = (claims: Record<string, unknown>) => {
    const text = [{ alg: 'HS256', typ: 'JWT' }, claims]
      .map((part) => Buffer.from(JSON.stringify(part)).toString('base64url'))
      .join('.');
    return `${text}.${createHmac('sha256', key).update(text).digest('base64url')}`;
  };

  const claimsOf = (token: string): { jti: string; exp: number } | null => {
    const end = token.lastIndexOf('.');
    const given = Buffer.from(token.slice(end + 1), 'base64url');
    const right = createHmac('sha256', key).update(token.slice(0, end)).digest();
    // `timingSafeEqual` throws when the lengths differ, so the lengths are compared first. The
    // claims are parsed only after the signature matches, so a malformed token gives null here
    // instead of an error from `JSON.parse`.
    if (given.length !== right.length || !timingSafeEqual(given, right)) return null;
    return JSON.parse(Buffer.from(token.split('.')[1]!, 'base64url').toString());
  };

  const signInOf = (token: string): SignIn | null => {
    const claims = claimsOf(token);
    // With an `exp` of 1000, the token still answers at 999,999 ms and is refused from 1,000,000
    // ms on.
    if (!claims || claims.exp * 1000 <= options.now()) return null;
    const signIn = accessTokens.get(claims.jti);
    return signIn && !signIn.revoked ? signIn : null;
  };

  return {
    newCode(code: Omit<Code, 'endsAt'>): string {
      const text = randomBytes(24).toString('base64url');
      codes.set(text, { ...code, endsAt: options.now() + 60_000 });
      return text;
    },

    /** A code counts once, for the client, the return address and the verifier that it was asked with. */
    tradeCode(asked: { code: string; clientId: string; redirectUri: string; verifier: string }) {
      const code = codes.get(asked.code);
      // Deleted before the checks, so an attempt with a wrong client, address or verifier uses the
      // code up too.
      codes.delete(asked.code);
      const challenge = createHash('sha256').update(asked.verifier).digest('base64url');
      if (!code || code.endsAt < options.now()) return null;
      if (code.clientId !== asked.clientId || code.redirectUri !== asked.redirectUri) return null;
      if (code.challenge !== challenge) return null;
      return issue({ personId: code.personId, clientId: code.clientId, scopes: code.scopes, revoked: false });
    },

    renew(asked: { refreshToken: string; clientId: string }) {
      const held = refreshTokens.get(asked.refreshToken);
      if (!held || held.signIn.revoked || held.signIn.clientId !== asked.clientId) return null;
      if (held.tradedAt !== null && options.now() - held.tradedAt > GRACE_SECONDS * 1000) return null;
      // Keeps the time of the first trade, so that trading again does not lengthen the grace time.
      // A token first traded at 0 ms answers up to and including 30,000 ms, even when it is traded
      // again at 20,000 ms.
      held.tradedAt ??= options.now();
      return issue(held.signIn);
    },

    /** Signs a person in without the browser: for tests. */
    signIn: (personId: string, clientId = 'velmora-desktop', scopes = ['workspace']) =>
      issue({ personId, clientId, scopes, revoked: false }),

    personOf: (token: string): string | null => signInOf(token)?.personId ?? null,

    revoke(token: string): void {
      const signIn = signInOf(token);
      // An expired or unknown token finds no sign-in, and the call then does nothing.
      if (signIn) signIn.revoked = true;
    },
  };
}
