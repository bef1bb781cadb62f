import type { NamedEntry, PageRight, RootGroup } from '../page-reach';

export type PageRole = 'owner' | PageRight;

/** A page that the person may open, with their permissions. */
export interface SidebarPageRow {
  id: string;
  parent_id: string | null;
  title: string;
  /** The Custom Link. */
  slug: string | null;
  position: number;
  root_id: string;
  /** The id of the person who made the page. */
  user_id: string;
  creator_name: string | null;
  /** The id of the person who owns the whole page tree. */
  owner_id: string;
  group: RootGroup;
  project: NamedEntry | null;
  my_role: PageRole;
  can_trash: boolean;
  can_delete: boolean;
  locked: boolean;
  wide_mode: boolean;
  small_text: boolean;
  /** An archived page can be opened, but not changed. */
  archived: boolean;
  created_at: string | null;
  updated_at: string | null;
  is_favorite: boolean;
  /** The address of the page's Grant List. Null for people who may not read it. */
  permissions: string | null;
  public: boolean;
  /** The page whose Grant List applies to this page. */
  share_root_id: string;
  /** Whether the page uses the Grant List of its parent instead of one of its own. */
  follows: boolean;
}

/** A page in the lists 封存 or 已刪除. */
export type FlatPageRow = Pick<
  SidebarPageRow,
  'id' | 'parent_id' | 'title' | 'slug' | 'user_id' | 'can_trash' | 'updated_at'
>;

export interface SidebarLists {
  /** The pages that are neither archived nor deleted. */
  pages: readonly SidebarPageRow[];
  archived: readonly FlatPageRow[];
  /** The pages of `archived` with all fields, which are needed to open one. */
  archivedPages: readonly SidebarPageRow[];
  trash: readonly FlatPageRow[];
  projects: readonly NamedEntry[];
}

/** The pages to which links can lead. Archived pages are included, because they can still be opened. */
export const openablePages = ({ pages, archivedPages }: Pick<SidebarLists, 'pages' | 'archivedPages'>) =>
  pages.concat(archivedPages);
