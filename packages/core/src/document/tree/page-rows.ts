import type { NamedEntry, ReachWord, RootGroup } from '../page-reach';

export type PageRole = 'owner' | ReachWord;

/** A page that the person may read, with what they may do to it. */
export interface SidebarPageRow {
  id: string;
  parent_id: string | null;
  title: string;
  /** The Custom Link. */
  slug: string | null;
  position: number;
  root_id: string;
  /** Who made the page. */
  user_id: string;
  creator_name: string | null;
  /** Who owns the page's tree. */
  owner_id: string;
  group: RootGroup;
  project: NamedEntry | null;
  my_role: PageRole;
  can_trash: boolean;
  can_delete: boolean;
  locked: boolean;
  wide_mode: boolean;
  small_text: boolean;
  /** A page in 封存 opens for reading only. */
  archived: boolean;
  created_at: string | null;
  updated_at: string | null;
  is_favorite: boolean;
  /** The address of the page's 權限, for a person who may read it. */
  permissions: string | null;
  public: boolean;
  /** The page whose Grant List decides who reaches this one. */
  share_root_id: string;
  /** The page uses its parent's list and holds none of its own. */
  follows: boolean;
}

/** A row of 封存 or 已刪除. */
export type FlatPageRow = Pick<
  SidebarPageRow,
  'id' | 'parent_id' | 'title' | 'slug' | 'user_id' | 'can_trash' | 'updated_at'
>;

export interface SidebarLists {
  /** The pages that are neither archived nor deleted. */
  pages: readonly SidebarPageRow[];
  archived: readonly FlatPageRow[];
  /** The pages of `archived` in full, so that one can be opened. */
  archivedPages: readonly SidebarPageRow[];
  trash: readonly FlatPageRow[];
  projects: readonly NamedEntry[];
}

/** A page in 封存 still opens, so links and paths must find its name too. */
export const openablePages = ({ pages, archivedPages }: Pick<SidebarLists, 'pages' | 'archivedPages'>) =>
  pages.concat(archivedPages);
