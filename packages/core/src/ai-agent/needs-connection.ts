/** What a read returns when there is no connection to the site. */
export const NEEDS_CONNECTION = 'needs-connection';

export type NeedsConnection = typeof NEEDS_CONNECTION;
