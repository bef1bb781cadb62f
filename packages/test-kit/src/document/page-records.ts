import { NO_REACH } from '@velmora/core/document/page-reach';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { sidebarListsOf } from '@velmora/hooks/document/tree/sidebar-lists';
import type { SidebarSnapshot, TreeRow } from '@velmora/sync/document/sidebar-watch';

export const ME = 'me';

/** A synced row of a private top-level page of `ME`. */
export const treeRow = (id: string, own: Partial<TreeRow> = {}): TreeRow => ({
  id,
  parent_id: null,
  root_id: null,
  share_root_id: null,
  inherits: 1,
  title: id,
  slug: null,
  position: 0,
  user_id: ME,
  owner_id: ME,
  project_id: null,
  public_at: null,
  settings: null,
  archived_at: null,
  created_at: '2026-07-01 08:00:00',
  updated_at: '2026-07-01 08:00:00',
  deleted_at: null,
  ...own,
});

export const snapshotOf = (rows: TreeRow[], own: Partial<SidebarSnapshot> = {}): SidebarSnapshot => ({
  rows,
  favoritePageIds: [],
  reach: NO_REACH,
  caughtUp: true,
  ...own,
});

export const pageRow = (id: string, own: Partial<SidebarPageRow> = {}): SidebarPageRow => ({
  ...sidebarListsOf(snapshotOf([treeRow(id)]), ME).pages[0]!,
  ...own,
});
