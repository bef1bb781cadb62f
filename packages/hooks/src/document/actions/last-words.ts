import type { Notify } from './page-notice';

export const LAST_WORDS_UNSENT = '剛才的修改還沒存起來，請等存好之後再試一次。';

export interface LastWordsParts {
  notify: Notify;
  flushContent?(): Promise<unknown>;
  /** Whether the site still lacks something of the title or the body that it would take now. */
  holdsUnsent?(): boolean;
}

/**
 * For an action after which the page takes no edits: the site would refuse the unsent ones for good. Returns whether
 * they have all arrived, and tells the person when they have not.
 */
export async function deliverLastWords(parts: LastWordsParts): Promise<boolean> {
  await parts.flushContent?.().catch(() => {});
  if (!parts.holdsUnsent?.()) return true;
  parts.notify(LAST_WORDS_UNSENT);
  return false;
}
