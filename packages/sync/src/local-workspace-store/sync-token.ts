/** Where the site hands out the token of its sync service. */
export const SYNC_TOKEN_ENDPOINT = '/api/sync/token';

/** The site's address has no "/" at its end; it is empty for a page served by the site itself. */
export function syncTokenEndpoint(siteAddress: string): string {
  return siteAddress + SYNC_TOKEN_ENDPOINT;
}

export interface SyncTokenAnswer {
  token: string;
  powersync_url: string;
  /** Seconds since the epoch. */
  expires_at: number;
  /** What the person may see among the pages; each reader checks it for itself. */
  reach?: unknown;
}

export function syncTokenAnswerOf(value: unknown): SyncTokenAnswer | null {
  if (typeof value !== 'object' || value === null) return null;
  const answer = value as Partial<SyncTokenAnswer>;
  const isWhole =
    typeof answer.token === 'string' &&
    typeof answer.powersync_url === 'string' &&
    typeof answer.expires_at === 'number';
  return isWhole ? (value as SyncTokenAnswer) : null;
}
