import { asSyncedPageTime } from '@velmora/core/document/page-time';
import type { PageTreeStore } from '../tree/page-tree-store';
import type { OnRenamed } from './page-title-store';

/** Returns the function that shows a new title in the sidebar before it has synced. */
export const renamedInTree =
  (tree: Pick<PageTreeStore, 'getState'>): OnRenamed =>
  (title, pageId, editedAt) =>
    tree
      .getState()
      .patchRow(pageId, editedAt ? { title, updated_at: asSyncedPageTime(editedAt) } : { title });
