import type { AnswerOf } from '@velmora/core/http/endpoint';
import { issueSyncToken } from '@velmora/core/sign-in/token-endpoints';
import * as v from 'valibot';

/** Where the site hands out the token of its sync service. */
export const SYNC_TOKEN_ENDPOINT = issueSyncToken.path;

/** The site's address has no "/" at its end; it is empty for a page served by the site itself. */
export function syncTokenEndpoint(siteAddress: string): string {
  return siteAddress + SYNC_TOKEN_ENDPOINT;
}

export type SyncTokenAnswer = AnswerOf<typeof issueSyncToken>;

export function syncTokenAnswerOf(value: unknown): SyncTokenAnswer | null {
  return v.is(issueSyncToken.answer, value) ? value : null;
}
