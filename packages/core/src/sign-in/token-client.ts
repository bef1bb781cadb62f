import type * as v from 'valibot';
import { call } from '../http/endpoint';
import { failedInGap, NoResponseError, WrongAnswerError } from '../http/request-failures';
import { createHttpClient, HttpError } from '../http/http-client';
import { doublingWaitMs } from '../time/doubling-wait';
import { systemTimers, type Timers } from '../time/timers';
import { tokenEndpoints } from './token-endpoints';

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
  timers?: Pick<Timers, 'after'>;
}

/** Uses an `HttpClient` without tokens, because the page's own one depends on the result. */
export function createTokenClient({
  baseUrl,
  fetch,
  now,
  timers = systemTimers,
}: TokenClientParts): TokenClient {
  const http = createHttpClient({ baseUrl, fetch, tokens: { token: () => null, ensure: async () => null } });

  const askForTokens = (body: v.InferInput<typeof tokenEndpoints.issue.body>) =>
    call(http, tokenEndpoints.issue, { body });
  const answerOf = async (asked: ReturnType<typeof askForTokens>): Promise<TokenAnswer> => {
    try {
      const { access_token, refresh_token, expires_in } = await asked;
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
      answerOf(
        firstAnswerOf(
          () =>
            askForTokens({
              grant_type: 'authorization_code',
              client_id: clientId,
              redirect_uri: redirectUri,
              code,
              code_verifier: verifier,
            }),
          // The site accepts a code only once, so a slow response must be waited for.
          { timers, nextTryAfterMs: Infinity },
        ),
      ),
    refresh: ({ clientId, refreshToken }) =>
      answerOf(
        firstAnswerOf(
          () =>
            askForTokens({ grant_type: 'refresh_token', client_id: clientId, refresh_token: refreshToken }),
          { timers, nextTryAfterMs: NEXT_RENEWAL_AFTER_MS },
        ),
      ),
    async revoke(accessToken) {
      try {
        await call(http, tokenEndpoints.revoke, {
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

/**
 * In case a response is lost, the site accepts a refresh token again for 30 seconds after its first use, so a slow try must
 * not be waited for. The last try begins 24 seconds after the first one.
 */
const NEXT_RENEWAL_AFTER_MS = 8_000;
const MOST_TRIES = 4;

/**
 * Sends the request again after a failure in a gap of the connection, and after `nextTryAfterMs` without a response.
 * Returns the first response. The site may refuse a late try although it has accepted an earlier one, so a failure only
 * counts if it is the last.
 */
function firstAnswerOf<Answer>(
  ask: () => Promise<Answer>,
  { timers, nextTryAfterMs }: { timers: Pick<Timers, 'after'>; nextTryAfterMs: number },
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    let tries = 0;
    let unanswered = 0;
    let cancelNext = () => {};
    const beginAfter = (ms: number) => {
      cancelNext();
      if (tries < MOST_TRIES) cancelNext = timers.after(ms, begin);
    };
    const begin = () => {
      tries += 1;
      unanswered += 1;
      if (nextTryAfterMs < Infinity) beginAfter(nextTryAfterMs);
      ask().then(
        (answer) => {
          cancelNext();
          resolve(answer);
        },
        (error: unknown) => {
          unanswered -= 1;
          if (unanswered > 0) return;
          // A first request that got no response until its time limit may never have reached the site.
          const isWorthTrying = failedInGap(error) || (error instanceof NoResponseError && tries === 1);
          if (isWorthTrying && tries < MOST_TRIES) return beginAfter(doublingWaitMs(tries));
          cancelNext();
          reject(error);
        },
      );
    };
    begin();
  });
}
