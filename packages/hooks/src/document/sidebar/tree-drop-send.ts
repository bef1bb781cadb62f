import type { ResolvedDrop } from '@velmora/core/document/tree/page-drop';
import type { PageTreeStore } from '../tree/page-tree-store';
import type { PageTreeWrites } from '../tree/page-tree-writes';

/** Tells the old and the new parent of a page, so that they can remove and add the link to it. */
export type ParentChanged = (id: string, oldParentId: string | null, newParentId: string | null) => void;

export function treeDropSend(
  tree: Pick<PageTreeStore, 'getState'>,
  move: PageTreeWrites['move'],
  onParentChanged: ParentChanged,
) {
  return async (id: string, { parentId, position }: ResolvedDrop): Promise<void> => {
    // Read before the move, because afterwards the row has the new parent.
    const oldParentId = tree.getState().pages.find((page) => page.id === id)?.parent_id ?? null;
    await move(id, parentId, position);
    onParentChanged(id, oldParentId, parentId);
  };
}
