import { siteNow } from '../../time/site-time';
import { asSyncedPageTime } from '../page-time';
import type { SidebarLists, SidebarPageRow } from './page-rows';

export interface NewPage {
  id: string;
  parentId: string | null;
  /** The project of a top-level page, or any other value for 私人. */
  place?: string | null;
  personId: string;
}

/** The row of a page that the site has not created yet, as the sync will probably bring it. */
export function newPageRow(
  { id, parentId, place, personId }: NewPage,
  { pages, archivedPages, projects }: Pick<SidebarLists, 'pages' | 'archivedPages' | 'projects'>,
): SidebarPageRow {
  const parent = pages.concat(archivedPages).find((page) => page.id === parentId);
  const project = projects.find((each) => each.id === place) ?? null;
  const siblings = pages.filter((page) => page.parent_id === parentId);
  const now = asSyncedPageTime(siteNow().toISOString());
  return {
    root_id: id,
    owner_id: personId,
    group: project ? 'project' : 'private',
    project,
    my_role: 'owner',
    can_trash: true,
    can_delete: true,
    share_root_id: id,
    ...parent,
    id,
    parent_id: parentId,
    title: '',
    slug: null,
    position: siblings.reduce((next, { position }) => Math.max(next, position + 1), 0),
    user_id: personId,
    creator_name: null,
    locked: false,
    wide_mode: false,
    small_text: false,
    archived: false,
    created_at: now,
    updated_at: now,
    is_favorite: false,
    permissions: null,
    public: parent?.public ?? false,
    follows: parentId !== null,
  };
}
