import type { SidebarPageRow } from '../tree/page-rows';

type Pages = readonly Pick<SidebarPageRow, 'id' | 'parent_id' | 'archived'>[];

export interface DeadBlockIds {
  /** These pages were deleted, so all links to them are removed. */
  deleted: string[];
  /** These pages have another parent now. Their blocks are removed, but mentions within a sentence are kept. */
  moved: string[];
}

/** The queued child pages that are below this parent in the tree now. The others stay in the queue. */
export function liveChildIds(pendingIds: readonly string[], pages: Pages, parentId: string): string[] {
  const live = pages.filter((page) => page.parent_id === parentId && !page.archived);
  const children = new Set(live.map(({ id }) => id));
  return pendingIds.filter((id) => children.has(id));
}

/** A page that has been moved back to this parent is in neither list, and keeps its block. */
export function deadBlockIds(pendingIds: readonly string[], pages: Pages, parentId: string): DeadBlockIds {
  const parents = new Map(pages.map((page) => [page.id, page.parent_id]));
  const ids = [...new Set(pendingIds)];
  return {
    deleted: ids.filter((id) => !parents.has(id)),
    moved: ids.filter((id) => parents.has(id) && parents.get(id) !== parentId),
  };
}
