import { openablePages, type SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { Endpoint } from '@velmora/core/http/endpoint';
import { earlyIds } from '@velmora/core/http/early-ids';
import { checkSite } from '@velmora/core/http/check-site';
import { findNew } from '@velmora/core/http/find-new';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Preparable } from '@velmora/core/http/repeat-until-known';
import type { Timers } from '@velmora/core/time/timers';
import type { PageTreeState, PageTreeStore } from './page-tree-store';
import { SYNC_WAIT_MS, whenSynced } from './when-synced';

/**
 * For the `look` of a request that creates a page. Call it before the request. The site has no list of pages, so this
 * waits for the sync to bring the new one.
 */
export function lookForNewPage(
  http: HttpClient,
  tree: Pick<PageTreeStore, 'getState' | 'subscribe'>,
  create: Endpoint,
  isSent: (page: SidebarPageRow) => boolean,
  timers?: Pick<Timers, 'after'>,
): Preparable<() => Promise<{ id: string } | null>> {
  const before = openablePages(tree.getState()).map(({ id }) => id);
  let waitMs = SYNC_WAIT_MS;
  const look = async () => {
    // Without a connection, no row can arrive.
    await checkSite(http);
    let found: SidebarPageRow | null = null;
    const isFound = (lists: PageTreeState) => {
      const isSentPage = (page: SidebarPageRow) => !earlyIds.isAwaited(page.id) && isSent(page);
      found ??= findNew(create, openablePages(lists), before, isSentPage);
      return found !== null;
    };
    await whenSynced(tree, isFound, waitMs, timers);
    // The row has had its time to sync.
    waitMs = 0;
    return found;
  };
  return Object.assign(look, { prepare: () => checkSite(http) });
}
