import { openablePages, type SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { Endpoint } from '@velmora/core/http/endpoint';
import { earlyIds } from '@velmora/core/http/early-ids';
import { findNew } from '@velmora/core/http/find-new';
import type { Timers } from '@velmora/core/time/timers';
import type { PageTreeState, PageTreeStore } from './page-tree-store';
import { SYNC_WAIT_MS, whenSynced } from './when-synced';

/**
 * For the `look` of a request that creates a page. Call it before the request. The site has no list of pages, so this
 * waits for the sync to bring the new one.
 */
export function lookForNewPage(
  tree: Pick<PageTreeStore, 'getState' | 'subscribe'>,
  create: Endpoint,
  isSent: (page: SidebarPageRow) => boolean,
  timers?: Pick<Timers, 'after'>,
): () => Promise<{ id: string } | null> {
  const before = openablePages(tree.getState()).map(({ id }) => id);
  return async () => {
    let found: SidebarPageRow | null = null;
    const isFound = (lists: PageTreeState) => {
      const isSentPage = (page: SidebarPageRow) => !earlyIds.isAwaited(page.id) && isSent(page);
      found ??= findNew(create, openablePages(lists), before, isSentPage);
      return found !== null;
    };
    await whenSynced(tree, isFound, SYNC_WAIT_MS, timers);
    return found;
  };
}
