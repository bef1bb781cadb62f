/**
 * Sets the limits for pages kept offline, and the error for an excess mark.
 */
export const RECENT_PAGES_KEPT = 20;
export const MOST_KEPT_MARKS = 200;

export class KeptMarkLimitReached extends Error {
  override readonly name = 'KeptMarkLimitReached';

  constructor() {
    super(`This device keeps ${MOST_KEPT_MARKS} marked pages already.`);
  }
}
