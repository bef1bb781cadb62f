import type { RestoreBodyCalls } from '@velmora/hooks/document/history/page-restore';
import type { PageTitleStore } from '@velmora/hooks/document/title/page-title-store';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';

export interface UnsentEditsParts {
  title: PageTitleStore;
  body: Pick<RestoreBodyCalls, 'flush' | 'cachedCopyWaiting'>;
  /** Whether an upload or the like is still on its way into the body. */
  awaitsBlocks(): boolean;
  /** Whether the site accepts edits of the page by this person now. */
  takesEdits: boolean;
}

/** Combines the unsaved changes of the page's title and body. */
export function useUnsentEdits({ title, body, awaitsBlocks, takesEdits }: UnsentEditsParts) {
  const latestTakesEdits = useLatest(takesEdits);
  const [unsent] = useState(() => ({
    flush: () => Promise.all([title.getState().sendWaitingRename(), body.flush()]),
    // Edits that are refused because of the lock must not prevent unlocking.
    holdsUnsent: () =>
      latestTakesEdits.read() &&
      (title.getState().renameMayBeLost() || body.cachedCopyWaiting() || awaitsBlocks()),
  }));

  // A refused save, for example after a colleague's lock, is not repeated by a timer. So it is sent when the page can
  // be edited again.
  useEffect(() => {
    if (takesEdits) void unsent.flush();
  }, [takesEdits, unsent]);

  return unsent;
}
