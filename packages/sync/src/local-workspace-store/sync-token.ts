import type { AnswerOf } from '@velmora/core/http/endpoint';
import { tokenEndpoints } from '@velmora/core/sign-in/token-endpoints';

/** The path at which the site issues the token for its sync service. */
export const SYNC_TOKEN_ENDPOINT = tokenEndpoints.issueForSync.path;

/** The site's address must not end with "/". It is empty for a page that the site itself serves. */
export function syncTokenEndpoint(siteAddress: string): string {
  return siteAddress + SYNC_TOKEN_ENDPOINT;
}

export type SyncTokenAnswer = AnswerOf<typeof tokenEndpoints.issueForSync>;
