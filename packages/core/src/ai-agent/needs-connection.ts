/** The answer of a read that the site was not asked, or did not answer, because the connection is gone. */
export const NEEDS_CONNECTION = 'needs-connection';

export type NeedsConnection = typeof NEEDS_CONNECTION;
