import { createRetryKeys, sendUntilShown } from '@velmora/core/http/retry-keys';
import type { PageTreeStore } from './page-tree-store';

/**
 * Returns a function that sends the request for a new page below `parentId`. If there was no response, the next press
 * gets the same page, until the tree shows it.
 */
export function createMakePageOnce(tree: Pick<PageTreeStore, 'getState' | 'subscribe'>) {
  const keys = createRetryKeys();
  return <Made>(parentId: string | null, act: unknown, request: (clientKey: string) => Promise<Made>) => {
    const ids = () =>
      tree
        .getState()
        .pages.flatMap((page) => (page.parent_id === parentId ? [page.id] : []))
        .join();
    return sendUntilShown(keys, JSON.stringify([parentId, act]), { ids, subscribe: tree.subscribe }, request);
  };
}
