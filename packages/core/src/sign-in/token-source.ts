import type { PageLocks } from '../platform/platform-interfaces';
import { isFilledText } from '../text/is-filled-text';
import { isRecord } from '../value/is-record';
import { systemTimers, type Timers } from '../time/timers';
import { withinTime } from '../time/within-time';
import { clientOf, lacksAScope, ownerOf } from './access-token';
import type { PkceLogin, PkceRequests } from './pkce-requests';
import type { SignInAttempt, SignInMemo } from './sign-in-memo';
import type { SignInGuard } from './sign-in-guard';
import type { IssuedTokens, TokenClient } from './token-client';

/** The tokens of the signed-in person. All four values are stored and deleted together. */
export interface TokenSet {
  accessToken: string;
  /** The site sends a new one with each renewal. */
  refreshToken: string;
  /** In milliseconds since the epoch. */
  expiresAt: number;
  /** The id of the person for whom the access token was issued. */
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
  /** The access token that the site has just refused with 401. */
  refusedToken?: string | null;
}

/** Manages the sign-in of a client. Nothing else may change its `TokenSet`. */
export interface TokenSource {
  /** Reads the stored tokens. Only the first call has an effect. */
  start(): Promise<void>;
  current(): TokenSet | null;
  /** The current access token, even if it has expired. */
  token(): string | null;
  /** True for a moment after the page was redirected to where the person signs in. */
  isLeaving(): boolean;
  /**
   * Returns a valid access token, and renews it if necessary. Returns null if there is none. While a renewal takes
   * long, returns the old token as long as it is valid.
   */
  ensure(options?: EnsureOptions): Promise<string | null>;
  /**
   * Exchanges a code for tokens and stores them. Returns the new access token, or null. Rejects with `SignInNotStored` if
   * the device cannot store them.
   */
  finishSignIn(code: string, verifier: string, redirectUri?: string): Promise<string | null>;
  /**
   * Invalidates the stored tokens at the site, even if they are deleted from the device meanwhile. No tokens are
   * renewed after this.
   */
  revoke(): Promise<void>;
  /** Deletes the tokens from memory and from the device. */
  clear(): Promise<void>;
  /** Calls the listener at every change of the tokens. Returns the function that unsubscribes. */
  subscribe(listener: (set: TokenSet | null) => void): () => void;
  /** Calls the listener after a new sign-in was stored. Returns the function that unsubscribes. */
  onSignIn(listener: () => void): () => void;
  /** After this, no new sign-in begins, and no sign-in listener is called. */
  beginSignOut(): void;
  signOutHasBegun(): boolean;
  /** Whether the person is signing out, or the page had a sign-in that was deleted, for example because the site refused it. */
  signInHasEnded(): boolean;
}

export interface TokenSourceParts {
  store: TokenStore;
  opener: SignInOpener;
  lock: Pick<PageLocks, 'run'>;
  tokenClient: TokenClient;
  /** In milliseconds since the epoch. */
  now(): number;
  pkceRequests: PkceRequests;
  memo: SignInMemo;
  guard: SignInGuard;
  /** The stored tokens, if the page has already begun to read them. */
  readAhead?: Promise<TokenSet | null>;
  timers?: Pick<Timers, 'after'>;
}

export interface TokenStore {
  read(): Promise<TokenSet | null>;
  write(set: TokenSet): Promise<void>;
  clear(): Promise<void>;
}

export interface SignInOpener {
  /** The error "leaving" means that the page was redirected to where the person signs in. */
  open(login: PkceLogin): Promise<{ ok: true; code: string } | { ok: false; error: string }>;
}

/** An access token is renewed when it expires within this time. */
export const RENEW_BEFORE_MS = 300_000;
/**
 * Requests wait at most this long for a renewal. Then they are sent with the old access token, if it is still valid.
 */
export const RENEWAL_PATIENCE_MS = 5_000;
/** How long `isLeaving` stays true after the page was redirected to where the person signs in. */
export const LEAVING_MS = 10_000;
/** The name of the lock. All pages of the client must use the same one. */
export const RENEWAL_LOCK = 'velmora-sign-in-renewal';
/** If the site did not respond to a sign-in for a missing scope, it is tried again after this time. */
export const SIGN_IN_AGAIN_AFTER_MS = 600_000;
/** The errors of a `SignInOpener` after which another try may succeed, because the site has not responded. */
export const UNANSWERED_SIGN_IN_ERRORS: ReadonlySet<string> = new Set([
  'not_opened',
  'no_answer',
  'timed_out',
  'cancelled',
]);

/** The person signed in, but the device could not store the tokens. They were revoked at the site. */
export class SignInNotStored extends Error {
  override readonly name = 'SignInNotStored';
}

interface Renewal {
  token: Promise<string | null>;
  /** Resolves with the old access token if the renewal takes too long and the old one is still valid. Never rejects. */
  tokenWithinPatience: Promise<string | null>;
}

interface SignInResult {
  token: string | null;
  /** Whether the site responded, so that trying again would give the same result. */
  answered: boolean;
}

/**
 * Stores the tokens of a client and renews them.
 *
 *     ensure ─► the token in memory is valid ─────────────────────────► return it
 *            └► take the lock ─► read the stored tokens, which another page may have renewed ─► renew ─► store
 *
 * After its first use, the site accepts a refresh token only for 30 more seconds. So while the lock is held only the
 * stored tokens count, not those in memory. `generation` is the number of clears. If it has changed during a request,
 * the received tokens are dropped.
 */
export function createTokenSource(parts: TokenSourceParts): TokenSource {
  const { store, opener, lock, tokenClient, now, pkceRequests, memo, guard, readAhead } = parts;
  const { timers = systemTimers } = parts;
  const { target, scopes } = pkceRequests;
  const changeListeners = new Set<(set: TokenSet | null) => void>();
  const signInListeners = new Set<() => void>();
  let heldTokens: TokenSet | null = null;
  let wasSignedIn = false;
  let started: Promise<void> | null = null;
  let hasStarted = false;
  let currentRenewal: Renewal | null = null;
  let lastWasUnanswered = false;
  /** A refresh token that the site no longer accepts. Its access token is used until the site refuses that too. */
  let spentRefreshToken: string | null = null;
  let signingOut = false;
  let revoking = false;
  let redirectedAt: number | null = null;
  let generation = 0;
  /** True after another tab has stored the tokens of another person. This page then gets no tokens any more. */
  let stale = false;
  let lastClear: Promise<void> = Promise.resolve();
  let readToRevoke: Promise<unknown> = Promise.resolve();

  const source: TokenSource = {
    start() {
      started ??= readStoredSet();
      return started;
    },
    current: () => heldTokens,
    token: () => heldTokens?.accessToken ?? null,
    isLeaving: () => redirectedAt !== null && now() - redirectedAt < LEAVING_MS,

    async ensure(options = {}) {
      if (!hasStarted) await source.start();
      if (source.isLeaving() || stale) return null;
      if (!currentRenewal) {
        if (heldTokens && isUsable(heldTokens, options) && !needsNewSignIn(heldTokens))
          return heldTokens.accessToken;
        // Tokens that were renewed now would stay valid, because nothing would revoke them.
        if (revoking) return source.token();
        beginRenewal(options);
      }
      const isStillValid =
        heldTokens !== null &&
        heldTokens.accessToken !== options.refusedToken &&
        heldTokens.expiresAt > now();
      return isStillValid ? currentRenewal!.tokenWithinPatience : currentRenewal!.token;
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
      // A later clear waits for this read, so the read must not wait for anything that happens after that clear.
      const reading = lastClear.then(() => store.read());
      readToRevoke = reading.catch(() => {});
      const renewal = currentRenewal?.token.catch(() => null);
      const set = await reading;
      await source.start();
      const renewed = await renewal;
      if (!set) return;
      const isNew = renewed && renewed !== set.accessToken;
      await tokenClient.revoke(isNew ? renewed : await revocableToken(set));
    },

    async clear() {
      generation++;
      currentRenewal = null;
      setHeldTokens(null);
      const cleared = readToRevoke.then(() => store.clear());
      // Later reads wait for the clear. Otherwise they would restore the tokens.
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
    signInHasEnded: () => signingOut || (wasSignedIn && heldTokens === null),
  };

  const setHeldTokens = (set: TokenSet | null) => {
    heldTokens = set;
    wasSignedIn ||= set !== null;
    for (const listener of [...changeListeners]) listener(set);
  };

  const isFresh = (set: TokenSet) => set.expiresAt - now() > RENEW_BEFORE_MS;
  const isUsable = (set: TokenSet, { refusedToken }: EnsureOptions) =>
    set.accessToken !== refusedToken && (isFresh(set) || set.refreshToken === spentRefreshToken);

  /** A renewal keeps the scopes of the first sign-in, so a missing scope needs a new sign-in. */
  const needsNewSignIn = (set: TokenSet) =>
    !signingOut && lacksAScope(set.accessToken, scopes) && !wasTriedAlready(memo.get(), set);
  const wasTriedAlready = (attempt: SignInAttempt | null, set: TokenSet) =>
    attempt?.refreshToken === set.refreshToken && (attempt.retryAt === null || attempt.retryAt > now());

  function beginRenewal(options: EnsureOptions): void {
    const begunIn = generation;
    const token = lock.run(RENEWAL_LOCK, () => renew(begunIn, options));
    const patienceMs = lastWasUnanswered ? 0 : RENEWAL_PATIENCE_MS;
    const renewal: Renewal = {
      token,
      tokenWithinPatience: withinTime(() => token, patienceMs, timers).catch(() => source.token()),
    };
    currentRenewal = renewal;
    const end = () => {
      if (currentRenewal === renewal) currentRenewal = null;
    };
    token.then(end, end);
  }

  function readStoredSet(): Promise<void> {
    const begunIn = generation;
    const holdStoredSet = async (set: TokenSet | null) => {
      const mayHold = set !== null && generation === begunIn && (await mayUseStoredSet());
      hasStarted = true;
      setHeldTokens(mayHold && generation === begunIn ? set : heldTokens);
    };
    return (
      readAhead?.then(holdStoredSet) ?? lock.run(RENEWAL_LOCK, async () => holdStoredSet(await readStore()))
    );
  }

  async function mayUseStoredSet(): Promise<boolean> {
    const answer = await guard.verify();
    if (answer === 'changed') {
      generation++;
      setHeldTokens(null);
      await store.clear();
    }
    if (answer === 'stale') {
      stale = true;
      heldTokens = null;
    }
    return answer !== 'changed' && answer !== 'stale';
  }

  async function renew(begunIn: number, options: EnsureOptions): Promise<string | null> {
    let set = await readStore();
    if (generation !== begunIn) return null;

    if (set && !(await mayUseStoredSet())) {
      if (stale) {
        setHeldTokens(null);
        return null;
      }
      set = null;
      begunIn = generation;
    }

    if (set && needsNewSignIn(set)) {
      const { refreshToken } = set;
      // Stored before the sign-in, so that it is not repeated at once if it throws.
      memo.set({ refreshToken, retryAt: now() + SIGN_IN_AGAIN_AFTER_MS });
      const { token, answered } = await signIn(begunIn);
      if (source.isLeaving()) return null;
      // After a success, the memo may already belong to the new tokens, so it is not changed.
      if (token !== null) return token;
      if (answered) memo.set({ refreshToken, retryAt: null });
    }

    if (set && isUsable(set, options)) return returnStored(set, begunIn);

    if (set) {
      const { accessToken, refreshToken } = set;
      const clientId = clientOf(accessToken) ?? target.clientId;
      const answer = await tokenClient.refresh({ clientId, refreshToken });
      lastWasUnanswered = !answer.ok && !answer.refused;
      if (answer.ok) return storeTokens(answer.tokens, begunIn);
      // A lost connection does not end the sign-in.
      if (!answer.refused) return returnStored(set, begunIn);

      const stored = await readStore();
      if (stored && stored.refreshToken !== refreshToken && isFresh(stored))
        return returnStored(stored, begunIn);
      // If the response to an earlier renewal was lost, the site refuses the next one, but the access token is still
      // valid.
      if (options.refusedToken !== accessToken) {
        spentRefreshToken = refreshToken;
        return returnStored(set, begunIn);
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
      redirectedAt = now();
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

    const token = await storeTokens(answer.tokens, begunIn).catch((cause: unknown) => {
      void tokenClient.revoke(answer.tokens.accessToken);
      throw new SignInNotStored('The sign-in was not kept.', { cause });
    });
    if (token !== null) {
      // The site left out a scope and would do so again, so no other sign-in is started for it.
      if (lacksAScope(token, scopes)) memo.set({ refreshToken: answer.tokens.refreshToken, retryAt: null });
      if (!signingOut) for (const listener of [...signInListeners]) listener();
    }
    return { token, answered: true };
  }

  async function storeTokens(tokens: IssuedTokens, begunIn: number): Promise<string | null> {
    const { accessToken, refreshToken, expiresAt } = tokens;
    if (generation === begunIn) {
      const set = { accessToken, refreshToken, expiresAt, ownerId: ownerOf(accessToken) };
      await store.write(set);
      if (generation === begunIn) {
        setHeldTokens(set);
        return accessToken;
      }
      // The tokens may have been stored after the clear.
      await store.clear();
    }
    void tokenClient.revoke(accessToken);
    return null;
  }

  /** Uses the stored tokens, unless they were cleared since they were read. */
  function returnStored(set: TokenSet, begunIn: number): string | null {
    if (generation !== begunIn) return null;
    if (heldTokens?.accessToken !== set.accessToken) setHeldTokens(set);
    return set.accessToken;
  }

  /** Returns a valid access token, because revoking it also revokes the refresh token. */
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
