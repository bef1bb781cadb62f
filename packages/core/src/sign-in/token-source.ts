import { isFilledText } from '../text/is-filled-text';
import { isRecord } from '../value/is-record';
import { systemTimers, type Timers } from '../time/timers';
import { withinTime } from '../time/within-time';
import { clientOf, lacksAScope, ownerOf } from './access-token';
import type { PkceLogin, PkceRequests } from './pkce-requests';
import type { SignInAttempt, SignInMemo } from './sign-in-memo';
import type { SignInGuard } from './sign-in-guard';
import type { IssuedTokens, TokenClient } from './token-client';

/** The sign-in of one person. Its four members are written and cleared together. */
export interface TokenSet {
  accessToken: string;
  /** The site gives a new one at every renewal. */
  refreshToken: string;
  /** Milliseconds since the epoch. */
  expiresAt: number;
  /** The id of the person the access token belongs to. */
  ownerId: string | null;
}

export function isTokenSet(value: unknown): value is TokenSet {
  if (!isRecord(value)) return false;
  const { accessToken, refreshToken, expiresAt, ownerId } = value;
  return (
    isFilledText(accessToken) &&
    isFilledText(refreshToken) &&
    typeof expiresAt === 'number' &&
    (ownerId === null || typeof ownerId === 'string')
  );
}

export interface EnsureOptions {
  /** The access token that the site just refused with 401. */
  refusedToken?: string | null;
}

/** The one writer of a client's `TokenSet`. */
export interface TokenSource {
  /** Reads the stored set, once. */
  start(): Promise<void>;
  current(): TokenSet | null;
  /** The held access token as it is, whether or not it has run out. */
  token(): string | null;
  /** True for a moment after the page was sent away to sign in. */
  isLeaving(): boolean;
  /**
   * Returns a valid access token, renewed where needed, or null when there is none to be had. While the site is slow to
   * renew it, the old one is returned for as long as it is good.
   */
  ensure(options?: EnsureOptions): Promise<string | null>;
  /**
   * Trades a code for a set and keeps it. Returns the new access token, or null. Fails with a `SignInNotKept` when the
   * device keeps nothing.
   */
  finishSignIn(code: string, verifier: string, redirectUri?: string): Promise<string | null>;
  /** Signs the stored set out on the site, also if it is cleared meanwhile. Nothing is renewed from here on. */
  revoke(): Promise<void>;
  /** Forgets the set in memory and in the store. */
  clear(): Promise<void>;
  /** The listener hears every change of the set. Returns the function that unsubscribes. */
  subscribe(listener: (set: TokenSet | null) => void): () => void;
  /** The listener is called after a sign-in kept a new set. Returns the function that unsubscribes. */
  onSignIn(listener: () => void): () => void;
  /** From here on nobody is signed in anew, and no sign-in listener is called. */
  beginSignOut(): void;
  signOutHasBegun(): boolean;
}

export interface TokenSourceParts {
  store: TokenStore;
  opener: SignInOpener;
  lock: SignInLock;
  tokenClient: TokenClient;
  /** Milliseconds since the epoch. */
  now(): number;
  pkceRequests: PkceRequests;
  memo: SignInMemo;
  guard: SignInGuard;
  /** The stored set, where the page has read it already. */
  readAhead?: Promise<TokenSet | null>;
  timers?: Pick<Timers, 'after'>;
}

export interface TokenStore {
  read(): Promise<TokenSet | null>;
  write(set: TokenSet): Promise<void>;
  clear(): Promise<void>;
}

export interface SignInOpener {
  /** The error "leaving" says that the page was sent away to sign in. */
  open(login: PkceLogin): Promise<{ ok: true; code: string } | { ok: false; error: string }>;
}

/** One holder of a name at a time, across every page of the client on the device. No wait for it is endless. */
export interface SignInLock {
  run<Answer>(name: string, work: () => Promise<Answer>): Promise<Answer>;
}

/** A held access token is renewed when this much of it, or less, is left. */
export const RENEW_BEFORE_MS = 300_000;
/** Requests wait this long for a renewal. Then they go out with the old access token, if that is still good. */
export const RENEWAL_PATIENCE_MS = 5_000;
/** How long the page counts as leaving after it was sent away to sign in. */
export const LEAVING_MS = 10_000;
/** Every page of the client must take this same lock. */
export const RENEWAL_LOCK = 'velmora-sign-in-renewal';
/** The pause before a sign-in for a missing scope is tried again when the site did not answer the last one. */
export const SIGN_IN_AGAIN_AFTER_MS = 600_000;
/** What an opener answers when no answer came from the site. */
export const UNANSWERED_SIGN_IN_ERRORS: ReadonlySet<string> = new Set([
  'not_opened',
  'no_answer',
  'timed_out',
  'cancelled',
]);

/** The site signed the person in, and the device could not keep the sign-in. The site has been told to end it. */
export class SignInNotKept extends Error {
  override readonly name = 'SignInNotKept';
}

interface Renewal {
  token: Promise<string | null>;
  /** Settles within the patience of a request that can do with the old access token. Never fails. */
  tokenSoon: Promise<string | null>;
}

interface SignInResult {
  token: string | null;
  /** Whether the site answered, so that asking again would bring nothing else. */
  answered: boolean;
}

/**
 * Holds a client's sign-in, renews it and writes it.
 *
 *     ensure ─► held and fresh ───────────────────────────────► its token
 *            └► the lock ─► the store, which another page may have renewed ─► refresh ─► keep
 *
 * The site takes each refresh token once, so while the lock is held only the store is believed, never memory.
 * `generation` counts the clears: if it changed while a set was on its way, that set must be dropped.
 */
export function createTokenSource(parts: TokenSourceParts): TokenSource {
  const { store, opener, lock, tokenClient, now, pkceRequests, memo, guard, readAhead } = parts;
  const { timers = systemTimers } = parts;
  const { target, scopes } = pkceRequests;
  const changeListeners = new Set<(set: TokenSet | null) => void>();
  const signInListeners = new Set<() => void>();
  let held: TokenSet | null = null;
  let started: Promise<void> | null = null;
  let hasStarted = false;
  let inFlight: Renewal | null = null;
  let lastWasUnanswered = false;
  /** A refresh token that the site takes no more. Its access token is used until the site refuses that too. */
  let spentRefreshToken: string | null = null;
  let signingOut = false;
  let revoking = false;
  let leftAt: number | null = null;
  let generation = 0;
  let stale = false;
  let lastClear: Promise<void> = Promise.resolve();
  let readToRevoke: Promise<unknown> = Promise.resolve();

  const source: TokenSource = {
    start() {
      started ??= readStoredSet();
      return started;
    },
    current: () => held,
    token: () => held?.accessToken ?? null,
    isLeaving: () => leftAt !== null && now() - leftAt < LEAVING_MS,

    async ensure(options = {}) {
      if (!hasStarted) await source.start();
      if (source.isLeaving() || stale) return null;
      if (!inFlight) {
        if (held && isUsable(held, options) && !needsNewSignIn(held)) return held.accessToken;
        // A set that is renewed now would stay valid at the site, because nothing would revoke it any more.
        if (revoking) return source.token();
        beginRenewal(options);
      }
      const isGood = held !== null && held.accessToken !== options.refusedToken && held.expiresAt > now();
      return isGood ? inFlight!.tokenSoon : inFlight!.token;
    },

    async finishSignIn(code, verifier, redirectUri = target.redirectUri) {
      await source.start();
      return lock.run(RENEWAL_LOCK, async () => {
        const mark = await guard.markNow();
        const { token } = await exchange({ code, verifier, redirectUri }, generation);
        if (token !== null) await guard.recordSignIn(mark);
        return token;
      });
    },

    async revoke() {
      revoking = true;
      // A clear that follows waits for this read, so the read may wait for nothing that comes after that clear.
      const reading = lastClear.then(() => store.read());
      readToRevoke = reading.catch(() => {});
      const renewal = inFlight?.token.catch(() => null);
      const set = await reading;
      await source.start();
      const renewed = await renewal;
      if (!set) return;
      const isNew = renewed && renewed !== set.accessToken;
      await tokenClient.revoke(isNew ? renewed : await revocableToken(set));
    },

    async clear() {
      generation++;
      inFlight = null;
      hold(null);
      const cleared = readToRevoke.then(() => store.clear());
      // A read must not overtake the clear and bring the set back.
      lastClear = cleared.catch(() => {});
      await cleared;
    },

    subscribe(listener) {
      changeListeners.add(listener);
      return () => void changeListeners.delete(listener);
    },
    onSignIn(listener) {
      signInListeners.add(listener);
      return () => void signInListeners.delete(listener);
    },
    beginSignOut() {
      signingOut = true;
      signInListeners.clear();
    },
    signOutHasBegun: () => signingOut,
  };

  const hold = (set: TokenSet | null) => {
    held = set;
    for (const listener of [...changeListeners]) listener(set);
  };

  const isFresh = (set: TokenSet) => set.expiresAt - now() > RENEW_BEFORE_MS;
  const isUsable = (set: TokenSet, { refusedToken }: EnsureOptions) =>
    set.accessToken !== refusedToken && (isFresh(set) || set.refreshToken === spentRefreshToken);

  /** A renewal keeps the scopes of the first sign-in, so only a new one can add a scope. */
  const needsNewSignIn = (set: TokenSet) =>
    !signingOut && lacksAScope(set.accessToken, scopes) && !isAwaited(memo.get(), set);
  const isAwaited = (attempt: SignInAttempt | null, set: TokenSet) =>
    attempt?.refreshToken === set.refreshToken && (attempt.retryAt === null || attempt.retryAt > now());

  function beginRenewal(options: EnsureOptions): void {
    const begunIn = generation;
    const token = lock.run(RENEWAL_LOCK, () => renew(begunIn, options));
    const patienceMs = lastWasUnanswered ? 0 : RENEWAL_PATIENCE_MS;
    const renewal: Renewal = {
      token,
      tokenSoon: withinTime(() => token, patienceMs, timers).catch(() => source.token()),
    };
    inFlight = renewal;
    const end = () => {
      if (inFlight === renewal) inFlight = null;
    };
    token.then(end, end);
  }

  function readStoredSet(): Promise<void> {
    const begunIn = generation;
    const take = async (set: TokenSet | null) => {
      const mayHold = set !== null && generation === begunIn && (await mayUseStoredSet());
      hasStarted = true;
      hold(mayHold && generation === begunIn ? set : held);
    };
    return readAhead?.then(take) ?? lock.run(RENEWAL_LOCK, async () => take(await readStore()));
  }

  async function mayUseStoredSet(): Promise<boolean> {
    const answer = await guard.verify();
    if (answer === 'changed') {
      generation++;
      hold(null);
      await store.clear();
    }
    if (answer === 'stale') {
      stale = true;
      held = null;
    }
    return answer !== 'changed' && answer !== 'stale';
  }

  async function renew(begunIn: number, options: EnsureOptions): Promise<string | null> {
    let set = await readStore();
    if (generation !== begunIn) return null;

    if (set && !(await mayUseStoredSet())) {
      if (stale) {
        hold(null);
        return null;
      }
      set = null;
      begunIn = generation;
    }

    if (set && needsNewSignIn(set)) {
      const { refreshToken } = set;
      // Noted before it runs, so that a sign-in that throws waits too.
      memo.set({ refreshToken, retryAt: now() + SIGN_IN_AGAIN_AFTER_MS });
      const { token, answered } = await signIn(begunIn);
      if (source.isLeaving()) return null;
      // After a success the memo may already be about the new set, so it is left alone.
      if (token !== null) return token;
      if (answered) memo.set({ refreshToken, retryAt: null });
    }

    if (set && isUsable(set, options)) return adopt(set, begunIn);

    if (set) {
      const { accessToken, refreshToken } = set;
      const clientId = clientOf(accessToken) ?? target.clientId;
      const answer = await tokenClient.refresh({ clientId, refreshToken });
      lastWasUnanswered = !answer.ok && !answer.refused;
      if (answer.ok) return keep(answer.tokens, begunIn);
      // Being offline signs nobody out.
      if (!answer.refused) return adopt(set, begunIn);

      const stored = await readStore();
      if (stored && stored.refreshToken !== refreshToken && isFresh(stored)) return adopt(stored, begunIn);
      // If the response to an earlier renewal was lost, the site refuses the next one, and the access token is still good.
      if (options.refusedToken !== accessToken) {
        spentRefreshToken = refreshToken;
        return adopt(set, begunIn);
      }
    }
    return (await signIn(begunIn)).token;
  }

  async function signIn(begunIn: number): Promise<SignInResult> {
    if (signingOut) return { token: null, answered: false };
    const login = await pkceRequests.create();
    const opened = await opener.open(login);
    if (opened.ok) {
      return exchange(
        { code: opened.code, verifier: login.verifier, redirectUri: target.redirectUri },
        begunIn,
      );
    }
    if (opened.error === 'leaving') {
      leftAt = now();
      return { token: null, answered: false };
    }
    return { token: null, answered: !UNANSWERED_SIGN_IN_ERRORS.has(opened.error) };
  }

  async function exchange(
    grant: { code: string; verifier: string; redirectUri: string },
    begunIn: number,
  ): Promise<SignInResult> {
    const answer = await tokenClient.exchangeCode({ clientId: target.clientId, ...grant });
    if (!answer.ok) return { token: null, answered: answer.refused };

    const token = await keep(answer.tokens, begunIn).catch((cause: unknown) => {
      void tokenClient.revoke(answer.tokens.accessToken);
      throw new SignInNotKept('The sign-in was not kept.', { cause });
    });
    if (token !== null) {
      // The site left a scope out, and would do so again: no further sign-in is tried for it.
      if (lacksAScope(token, scopes)) memo.set({ refreshToken: answer.tokens.refreshToken, retryAt: null });
      if (!signingOut) for (const listener of [...signInListeners]) listener();
    }
    return { token, answered: true };
  }

  async function keep(tokens: IssuedTokens, begunIn: number): Promise<string | null> {
    const { accessToken, refreshToken, expiresAt } = tokens;
    if (generation === begunIn) {
      const set = { accessToken, refreshToken, expiresAt, ownerId: ownerOf(accessToken) };
      await store.write(set);
      if (generation === begunIn) {
        hold(set);
        return accessToken;
      }
      // The write may have landed after the clear.
      await store.clear();
    }
    void tokenClient.revoke(accessToken);
    return null;
  }

  /** Takes over a stored set, unless it was cleared since it was read. */
  function adopt(set: TokenSet, begunIn: number): string | null {
    if (generation !== begunIn) return null;
    if (held?.accessToken !== set.accessToken) hold(set);
    return set.accessToken;
  }

  /** Revoking with a valid access token takes the refresh token with it. */
  async function revocableToken(set: TokenSet): Promise<string> {
    const clientId = clientOf(set.accessToken);
    if (isFresh(set) || clientId === null) return set.accessToken;
    const answer = await tokenClient
      .refresh({ clientId, refreshToken: set.refreshToken })
      .catch(() => ({ ok: false }) as const);
    return answer.ok ? answer.tokens.accessToken : set.accessToken;
  }

  async function readStore(): Promise<TokenSet | null> {
    await lastClear;
    return store.read();
  }

  return source;
}
