/*
 * Prepares the search for a page whose creation got no response: it notes which pages exist, then
 * lets `lookInTree` wait until a new one appears that matches the request.
 */
import { openablePages, type SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { Endpoint } from '@velmora/core/http/endpoint';
import { earlyIds } from '@velmora/core/http/early-ids';
import { findNew } from '@velmora/core/http/find-new';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Timers } from '@velmora/core/time/timers';
import { lookInTree } from './look-in-tree';
import type { PageTreeStore } from './page-tree-store';

/** For the `look` of a request that creates a page. Call it before the request. */
export function lookForNewPage(
  http: HttpClient,
  tree: Pick<PageTreeStore, 'getState' | 'subscribe'>,
  create: Endpoint,
  isSent: (page: SidebarPageRow) => boolean,
  timers?: Pick<Timers, 'after'>,
) {
  // Read at once and not inside the search, where the created page could already count as an old
  // one.
  const before = openablePages(tree.getState()).map(({ id }) => id);
  // A page whose early id is still awaited does not prove that the site has created it.
  const isSentPage = (page: SidebarPageRow) => !earlyIds.isAwaited(page.id) && isSent(page);
  return lookInTree(http, tree, (lists) => findNew(create, openablePages(lists), before, isSentPage), timers);
}
