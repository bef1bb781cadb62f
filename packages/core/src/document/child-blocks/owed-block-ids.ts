import type { SidebarPageRow } from '../tree/page-rows';

type Pages = readonly Pick<SidebarPageRow, 'id' | 'parent_id' | 'archived'>[];

export interface DeadBlockIds {
  /** These pages are gone, so every link to them is dead. */
  deleted: string[];
  /** These live under another parent. Their blocks go, but a mention in a sentence stays. */
  moved: string[];
}

/** The owed children that the tree shows under this parent now. The others stay owed. */
export function liveChildIds(pendingIds: readonly string[], pages: Pages, parentId: string): string[] {
  const live = pages.filter((page) => page.parent_id === parentId && !page.archived);
  const children = new Set(live.map(({ id }) => id));
  return pendingIds.filter((id) => children.has(id));
}

/** A page that is back under this parent is in neither list, and keeps its block. */
export function deadBlockIds(pendingIds: readonly string[], pages: Pages, parentId: string): DeadBlockIds {
  const parents = new Map(pages.map((page) => [page.id, page.parent_id]));
  const ids = [...new Set(pendingIds)];
  return {
    deleted: ids.filter((id) => !parents.has(id)),
    moved: ids.filter((id) => parents.has(id) && parents.get(id) !== parentId),
  };
}
