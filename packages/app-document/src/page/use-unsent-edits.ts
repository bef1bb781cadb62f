import type { RestoreBodyCalls } from '@velmora/hooks/document/history/page-restore';
import { isRefusal } from '@velmora/hooks/document/body/save-failure-words';
import type { PageTitleStore } from '@velmora/hooks/document/title/page-title-store';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';

export interface UnsentEditsParts {
  title: PageTitleStore;
  body: Pick<RestoreBodyCalls, 'flush' | 'cachedCopyWaiting'> & { isRefused(): boolean };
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
    // What the site has refused for good could never be saved, so nothing waits for it.
    holdsUnsent() {
      const { renameMayBeLost, renameFailure } = title.getState();
      const titleWaits = renameMayBeLost() && !isRefusal(renameFailure);
      const bodyWaits = body.cachedCopyWaiting() && !body.isRefused();
      return latestTakesEdits.read() && (titleWaits || bodyWaits || awaitsBlocks());
    },
  }));

  // A refused save, for example after a colleague's lock, is not repeated by a timer. So it is sent when the page can
  // be edited again.
  useEffect(() => {
    if (takesEdits) void unsent.flush();
  }, [takesEdits, unsent]);

  return unsent;
}
