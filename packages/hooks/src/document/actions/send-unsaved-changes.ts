import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { Notify } from './page-notice';

export const CHANGES_NOT_SENT = '剛才的修改還沒存起來，請等存好之後再試一次。';

export interface UnsavedChangesParts {
  notify: Notify;
  flushContent?(): Promise<unknown>;
  /** Whether there are unsaved changes in the title or the body that can still be saved. */
  holdsUnsent?(): boolean;
}

/**
 * Called before an action after which the site refuses changes. Sends the unsaved ones, and returns whether all were
 * saved. If not, tells the person.
 */
export async function sendUnsavedChanges(parts: UnsavedChangesParts): Promise<boolean> {
  // On a slow line, this may take a minute. The action itself would be lost if the window closed meanwhile.
  if (parts.flushContent) await pageUnsavedWork.untilSaved(parts.flushContent()).catch(() => {});
  if (!parts.holdsUnsent?.()) return true;
  parts.notify(CHANGES_NOT_SENT);
  return false;
}
