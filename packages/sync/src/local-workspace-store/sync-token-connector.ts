import type { PowerSyncBackendConnector } from '@powersync/common';
import { call } from '@velmora/core/http/endpoint';
import { WrongAnswerError } from '@velmora/core/http/request-failures';
import { sendWithToken } from '@velmora/core/http/send-with-token';
import { tokenEndpoints } from '@velmora/core/sign-in/token-endpoints';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import { ClockIsFast } from './clock-is-fast';
import type { SyncTokenAnswer } from './sync-token';

/** How long a token of the site is valid. */
const TOKEN_LIFE_MS = 5 * 60_000;
/**
 * The maximum pause, even if a server asks for a longer one, so that the chats are updated again. It is also the pause
 * after the site has refused the sign-in, for example because the account was deleted on another device.
 */
const LONGEST_PAUSE_MS = 10 * 60_000;

/** Nothing is synced without a token, so a request without a response is aborted after this time and sent again. */
const LONGEST_FETCH_MS = 30_000;

export type SendRequest = (
  address: string,
  options: Pick<RequestInit, 'cache' | 'signal'> & { headers: Record<string, string> },
) => Promise<Response>;

export interface SyncTokenConnectorParts {
  tokenEndpoint: string;
  source: Pick<TokenSource, 'token' | 'ensure' | 'isLeaving' | 'signOutHasBegun'>;
  request: SendRequest;
  /** Each of them gets the response before the token is used, and may reject it by throwing. */
  readers: ((answer: SyncTokenAnswer) => Promise<void>)[];
  now?: () => number;
}

export type SyncTokenConnector = PowerSyncBackendConnector;

/** Provides the sync client with tokens. If a fetch fails, the client asks again. */
export function createSyncTokenConnector(parts: SyncTokenConnectorParts): SyncTokenConnector {
  const { tokenEndpoint, source, request, readers, now = () => Date.now() } = parts;
  let sitePause = { since: 0, ms: 0 };
  let siteTime = NaN;

  const send = async () => {
    const token = source.token();
    if (token === null) throw new Error('No Message Token is held.');
    return request(tokenEndpoint, {
      headers: {
        Authorization: `Bearer ${token}`,
        Accept: 'application/json',
        'X-Requested-With': 'XMLHttpRequest',
      },
      cache: 'no-store',
      signal: AbortSignal.timeout(LONGEST_FETCH_MS),
    });
  };

  const json = async (): Promise<unknown> => {
    let sendings = 0;
    const response = await sendWithToken(() => {
      sendings++;
      return send();
    }, source);
    siteTime = Date.parse(response.headers.get('Date') ?? '');
    // If a token is refused, it is renewed and the request is sent again. If there was no second request, the site has
    // refused to renew the token too.
    const isSignInRefused = response.status === 401 && sendings === 1;
    const pauseMs = isSignInRefused ? LONGEST_PAUSE_MS : pauseAskedBy(response, siteTime);
    sitePause = { since: now(), ms: response.ok ? 0 : pauseMs };
    if (!response.ok) throw new Error(`The Sync Token was refused with status ${response.status}.`);
    return response.json().catch(() => null);
  };

  return {
    async fetchCredentials() {
      if (source.signOutHasBegun()) throw new Error('The sign-out has begun.');
      const askedAt = now();
      if (Math.abs(askedAt - sitePause.since) < sitePause.ms)
        throw new Error('The site has asked to wait before the next Sync Token.');
      const answer = await call({ json }, tokenEndpoints.issueForSync).catch((error: unknown) => {
        throw error instanceof WrongAnswerError
          ? new Error('The Sync Token answer has a wrong shape.')
          : error;
      });
      const expiresAt = answer.expires_at * 1000;
      if (expiresAt <= askedAt) throw new ClockIsFast(askedAt - (siteTime || expiresAt - TOKEN_LIFE_MS));
      if (!(expiresAt > now())) throw new Error('The Sync Token had already ended when it came.');
      for (const read of readers) await read(answer);
      // The client refuses an address that ends with "/".
      const endpoint = answer.powersync_url.replace(/\/+$/, '');
      return { endpoint, token: answer.token, expiresAt: new Date(expiresAt) };
    },

    /** Changes are sent as ordinary requests to the site. The sync connection only reads. */
    async uploadData() {},
  };
}

/** `Retry-After` is either a number of seconds or a time. */
function pauseAskedBy({ headers }: Response, siteTime: number): number {
  const asked = headers.get('Retry-After') ?? '';
  const ms = Number(asked) * 1000 || Date.parse(asked) - siteTime || 0;
  return Math.min(ms, LONGEST_PAUSE_MS);
}
