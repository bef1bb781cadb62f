import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { actOver, createRetryKeys } from '@velmora/core/http/retry-keys';

interface ShownPages {
  getState(): { pages: readonly Pick<SidebarPageRow, 'id' | 'parent_id'>[] };
}

/**
 * Returns a function that sends the request for a new page below `parentId`. If there was no response, the next press
 * gets the same page, until the tree shows it.
 */
export function createMakePageOnce(tree: ShownPages) {
  const keys = createRetryKeys();
  return <Made>(parentId: string | null, act: unknown, request: (clientKey: string) => Promise<Made>) => {
    const siblings = tree.getState().pages.filter((page) => page.parent_id === parentId);
    return keys.send(actOver(siblings, parentId, act), request);
  };
}
