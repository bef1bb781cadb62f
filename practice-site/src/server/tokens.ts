import { createHash, createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';
import type { SiteTables } from '../kit/feature';

declare module '../kit/feature' {
  interface SiteRows {
    signIns: SignIn;
    personalTokens: PersonalToken;
    /** The id is the token's hash. */
    refreshTokens: { id: string; signInId: string; tradedAt: number | null };
    /** Keys that the site makes on first use. */
    siteKeys: { id: string; secret: string };
  }
}

/** Seconds for which a refresh token still works after its first use: two windows may have sent it at once. */
const GRACE_SECONDS = 30;
/** A token's last use is stored at most this often (ms), so that not every request writes. */
const USE_NOTED_EVERY = 60_000;

export interface IssuedTokens {
  access_token: string;
  refresh_token: string;
  expires_in: number;
}

/** The person as whom a request acts, and the scopes that limit what it may request. */
interface Holder {
  id: string;
  personId: string;
  scopes: string[];
  createdAt?: number;
  usedAt?: number | null;
}

interface SignIn extends Holder {
  clientId: string;
}

/** A token that a person made for a program of their own. The site keeps only its hash. */
interface PersonalToken extends Holder {
  name: string;
  hash: string;
  endsAt: number | null;
}

interface Code extends Pick<SignIn, 'personId' | 'clientId' | 'scopes'> {
  redirectUri: string;
  challenge: string;
  endsAt: number;
}

export type SiteTokens = ReturnType<typeof createSiteTokens>;

/**
 * The site's sign-ins, and the tokens that people make for programs of their own. Both are stored in tables, so a site
 * with a data folder keeps them.
 */
export function createSiteTokens(options: { tables: SiteTables; now(): number; accessSeconds(): number }) {
  const { signIns, personalTokens, refreshTokens, siteKeys } = options.tables;
  const key = () =>
    (siteKeys.get('access') ?? siteKeys.put({ id: 'access', secret: randomBytes(32).toString('hex') }))
      .secret;
  const codes = new Map<string, Code>();

  const issue = (signIn: SignIn): IssuedTokens => {
    const seconds = options.accessSeconds();
    const refresh = randomBytes(32).toString('base64url');
    refreshTokens.put({ id: hashOf(refresh), signInId: signIn.id, tradedAt: null });
    const issuedAt = Math.floor(options.now() / 1000);
    return {
      access_token: sign({
        sub: signIn.personId,
        aud: signIn.clientId,
        scopes: signIn.scopes,
        iat: issuedAt,
        exp: issuedAt + seconds,
        jti: randomBytes(12).toString('base64url'),
        sid: signIn.id,
      }),
      refresh_token: refresh,
      expires_in: seconds,
    };
  };

  const sign = (claims: Record<string, unknown>) => {
    const text = [{ alg: 'HS256', typ: 'JWT' }, claims]
      .map((part) => Buffer.from(JSON.stringify(part)).toString('base64url'))
      .join('.');
    return `${text}.${createHmac('sha256', key()).update(text).digest('base64url')}`;
  };

  const claimsOf = (token: string): { sid: string; exp: number } | null => {
    const end = token.lastIndexOf('.');
    const given = Buffer.from(token.slice(end + 1), 'base64url');
    const right = createHmac('sha256', key()).update(token.slice(0, end)).digest();
    if (given.length !== right.length || !timingSafeEqual(given, right)) return null;
    return JSON.parse(Buffer.from(token.split('.')[1]!, 'base64url').toString());
  };

  const signInOf = (token: string): SignIn | null => {
    const claims = claimsOf(token);
    if (!claims || claims.exp * 1000 <= options.now()) return null;
    return signIns.get(claims.sid) ?? null;
  };

  const addSignIn = (given: Pick<SignIn, 'personId' | 'clientId' | 'scopes'>) =>
    signIns.add({ ...given, createdAt: options.now(), usedAt: options.now() });

  const personalTokenOf = (token: string): PersonalToken | null => {
    const held = personalTokens.find({ hash: hashOf(token) });
    return held && (held.endsAt ?? Infinity) > options.now() ? held : null;
  };

  return {
    newCode(code: Omit<Code, 'endsAt'>): string {
      const text = randomBytes(24).toString('base64url');
      codes.set(text, { ...code, endsAt: options.now() + 60_000 });
      return text;
    },

    /** A code works once, and only with the client, the return address and the verifier for which it was issued. */
    tradeCode(asked: { code: string; clientId: string; redirectUri: string; verifier: string }) {
      const code = codes.get(asked.code);
      codes.delete(asked.code);
      if (!code || code.endsAt < options.now()) return null;
      if (code.clientId !== asked.clientId || code.redirectUri !== asked.redirectUri) return null;
      if (code.challenge !== hashOf(asked.verifier)) return null;
      return issue(addSignIn({ personId: code.personId, clientId: code.clientId, scopes: code.scopes }));
    },

    renew(asked: { refreshToken: string; clientId: string }) {
      const held = refreshTokens.get(hashOf(asked.refreshToken));
      const signIn = held && signIns.get(held.signInId);
      if (!held || signIn?.clientId !== asked.clientId) return null;
      if (held.tradedAt !== null && options.now() - held.tradedAt > GRACE_SECONDS * 1000) return null;
      refreshTokens.patch(held.id, { tradedAt: held.tradedAt ?? options.now() });
      return issue(signIn);
    },

    /** Signs a person in without the browser: for tests. */
    signIn: (personId: string, clientId = 'velmora-desktop', scopes = ['workspace']) =>
      issue(addSignIn({ personId, clientId, scopes })),

    signInOf,

    /**
     * Returns the person as whom a request with this token acts. It is a token of a sign-in, or one that the person has
     * made.
     */
    holderOf(token: string): Holder | null {
      const signIn = signInOf(token);
      const holder = signIn ?? personalTokenOf(token);
      if (!holder) return null;
      if (options.now() - (holder.usedAt ?? 0) > USE_NOTED_EVERY) {
        const use = { usedAt: options.now() };
        if (signIn) signIns.patch(holder.id, use);
        else personalTokens.patch(holder.id, use);
      }
      return holder;
    },

    personOf: (token: string): string | null => (signInOf(token) ?? personalTokenOf(token))?.personId ?? null,

    revoke(signInId: string): void {
      signIns.remove(signInId);
      refreshTokens.removeWhere({ signInId });
    },

    /** Returns the token's text, which cannot be read again. */
    makePersonalToken(given: Pick<PersonalToken, 'personId' | 'name' | 'scopes' | 'endsAt'>): string {
      const token = `velmora_${randomBytes(32).toString('base64url')}`;
      personalTokens.put({
        id: randomUUID(),
        ...given,
        hash: hashOf(token),
        createdAt: options.now(),
        usedAt: null,
      });
      return token;
    },
  };
}

const hashOf = (text: string) => createHash('sha256').update(text).digest('base64url');
