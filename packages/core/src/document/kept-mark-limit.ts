/** How many pages of one device may carry the 離線可用 mark. */
export const KEPT_MARK_LIMIT = 200;

export class KeptMarkLimitReached extends Error {
  override name = 'KeptMarkLimitReached';

  constructor() {
    super(`This device already keeps ${KEPT_MARK_LIMIT} marked pages.`);
  }
}
