import { afterSiteCheck, checkSite } from '@velmora/core/http/check-site';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Preparable } from '@velmora/core/http/repeat-until-known';
import type { Timers } from '@velmora/core/time/timers';
import type { PageTreeState, PageTreeStore } from './page-tree-store';
import { SYNC_WAIT_MS, whenSynced } from './when-synced';

/**
 * For the `look` of a request. The site has no list of pages, so this waits for the sync to bring the result. `find`
 * returns null while it is missing.
 */
export function lookInTree<Found>(
  http: HttpClient,
  tree: Pick<PageTreeStore, 'getState' | 'subscribe'>,
  find: (state: PageTreeState) => Found | null,
  timers?: Pick<Timers, 'after'>,
): Preparable<() => Promise<Found | null>> {
  let waitMs = SYNC_WAIT_MS;
  return afterSiteCheck(http, async () => {
    // Without a connection, no row can arrive.
    await checkSite(http);
    // Without the rows of now, a page that was created would be missing, and the request would create a second one.
    tree.getState().followAgain();
    let found: Found | null = null;
    await whenSynced(tree, (state) => (found ??= find(state)) !== null, waitMs, timers);
    // If this is called again, the row has already had enough time to sync.
    waitMs = 0;
    return found;
  });
}
