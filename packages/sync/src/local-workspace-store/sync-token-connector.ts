import type { PowerSyncBackendConnector } from '@powersync/common';
import { sendWithToken } from '@velmora/core/http/send-with-token';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import { syncTokenAnswerOf, type SyncTokenAnswer } from './sync-token';

export type SendRequest = (
  address: string,
  options: { headers: Record<string, string> },
) => Promise<Response>;

export interface SyncTokenConnectorParts {
  tokenEndpoint: string;
  source: Pick<TokenSource, 'token' | 'ensure' | 'isLeaving' | 'signOutHasBegun'>;
  request: SendRequest;
  /** Each is handed the answer before the token is put to use, and may refuse it by failing. */
  readers: ((answer: SyncTokenAnswer) => Promise<void>)[];
  now?: () => number;
}

export type SyncTokenConnector = PowerSyncBackendConnector;

/** Gives the sync client its tokens. A failed fetch fails that fetch alone: the client asks again. */
export function createSyncTokenConnector(parts: SyncTokenConnectorParts): SyncTokenConnector {
  const { tokenEndpoint, source, request, readers, now = Date.now } = parts;

  const send = async () => {
    const token = source.token();
    if (token === null) throw new Error('No Message Token is held.');
    return request(tokenEndpoint, {
      headers: {
        Authorization: `Bearer ${token}`,
        Accept: 'application/json',
        'X-Requested-With': 'XMLHttpRequest',
      },
    });
  };

  return {
    async fetchCredentials() {
      if (source.signOutHasBegun()) throw new Error('The sign-out has begun.');
      const response = await sendWithToken(send, source);
      if (!response.ok) throw new Error(`The Sync Token was refused with status ${response.status}.`);
      const answer = syncTokenAnswerOf(await response.json().catch(() => null));
      if (!answer) throw new Error('The Sync Token answer has a wrong shape.');
      const expiresAt = answer.expires_at * 1000;
      if (!(expiresAt > now())) throw new Error('The Sync Token had already ended when it came.');
      for (const read of readers) await read(answer);
      return { endpoint: answer.powersync_url, token: answer.token, expiresAt: new Date(expiresAt) };
    },

    /** Changes go to the site's own requests; the sync connection only reads. */
    async uploadData() {},
  };
}
