import type { AnswerOf } from '@velmora/core/http/endpoint';
import { issueSyncToken } from '@velmora/core/sign-in/token-endpoints';

/** Where the site hands out the token of its sync service. */
export const SYNC_TOKEN_ENDPOINT = issueSyncToken.path;

/** The site's address has no "/" at its end; it is empty for a page served by the site itself. */
export function syncTokenEndpoint(siteAddress: string): string {
  return siteAddress + SYNC_TOKEN_ENDPOINT;
}

export type SyncTokenAnswer = AnswerOf<typeof issueSyncToken>;
