import type { RestoreBodyCalls } from '@velmora/hooks/document/history/page-restore';
import type { PageTitleStore } from '@velmora/hooks/document/title/page-title-store';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';

export interface UnsentEditsParts {
  title: PageTitleStore;
  body: Pick<RestoreBodyCalls, 'flush' | 'cachedCopyWaiting'>;
  /** Whether the site takes this person's edits of the page now. */
  takesEdits: boolean;
}

/** What the page's title and body have not delivered yet, as one. */
export function useUnsentEdits({ title, body, takesEdits }: UnsentEditsParts) {
  const latestTakesEdits = useLatest(takesEdits);
  const [unsent] = useState(() => ({
    flush: () => Promise.all([title.getState().sendWaitingRename(), body.flush()]),
    // Edits that a lock keeps out must not stand in the way of the unlock.
    holdsUnsent: () =>
      latestTakesEdits.read() && (title.getState().renameMayBeLost() || body.cachedCopyWaiting()),
  }));

  // No timer repeats a send that was refused, as after a colleague's lock, so it goes when the page takes edits again.
  useEffect(() => {
    if (takesEdits) void unsent.flush();
  }, [takesEdits, unsent]);

  return unsent;
}
