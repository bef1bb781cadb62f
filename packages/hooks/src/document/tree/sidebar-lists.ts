import type { PageReach, RootGroup } from '@velmora/core/document/page-reach';
import { pagePermissionsAddress } from '@velmora/core/document/page-requests';
import { PERMISSION_READERS } from '@velmora/core/document/tree/page-rights';
import type { FlatPageRow, SidebarLists, SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { flagOf, parsePageSettings } from '@velmora/core/document/tree/page-settings';
import type { SidebarSnapshot, TreeRow } from '@velmora/sync/document/sidebar-watch';

/**
 * Makes the lists of one snapshot after another. A page is only made again if its row or the permissions are new
 * objects, or if it was added to or removed from the favorites.
 */
export function createSidebarLists(meId: string): (snapshot: SidebarSnapshot) => SidebarLists {
  let reach: PageReach | null = null;
  let made: MadePages = new WeakMap();
  return (snapshot) => {
    if (snapshot.reach !== reach) made = new WeakMap();
    reach = snapshot.reach;
    return sidebarListsOf(snapshot, meId, made);
  };
}

type MadePages = WeakMap<TreeRow, SidebarPageRow>;

/** The device may still have rows that the person may no longer open. They are not in any list. */
export function sidebarListsOf(
  { rows, reach, favoritePageIds }: SidebarSnapshot,
  meId: string,
  made: MadePages = new WeakMap(),
): SidebarLists {
  const shareRoots = new Map<string | null, (typeof reach.share_roots)[number]>(
    reach.share_roots.map((root) => [root.id, root]),
  );
  const trees = new Map(reach.trees.map((tree) => [tree.root_id, tree]));
  const personNames = new Map(reach.people.map(({ id, name }) => [id, name]));
  const projectNames = new Map(reach.projects.map(({ id, name }) => [id, name]));
  const favorites = new Set(favoritePageIds);
  const isOwned = (row: TreeRow) => row.owner_id === meId;

  /** The rows of a new tree may arrive before the person's permissions for it. */
  function guessedGroupOf(row: TreeRow): RootGroup {
    if (row.project_id === null) return isOwned(row) ? 'private' : 'shared';
    return projectNames.has(row.project_id) ? 'project' : 'shared';
  }

  const flatRowOf = (row: TreeRow): FlatPageRow => ({
    id: row.id,
    parent_id: row.parent_id,
    title: row.title ?? '',
    slug: row.slug,
    user_id: row.user_id ?? '',
    can_trash: isOwned(row),
    updated_at: row.updated_at,
  });

  function pageRowOf(row: TreeRow): SidebarPageRow {
    const held = made.get(row);
    if (held?.is_favorite === favorites.has(row.id)) return held;
    const page = newPageRowOf(row);
    made.set(row, page);
    return page;
  }

  function newPageRowOf(row: TreeRow): SidebarPageRow {
    const rootId = row.root_id ?? row.id;
    const tree = trees.get(rootId);
    const projectId = (tree ?? row).project_id;
    const shareRoot = shareRoots.get(row.share_root_id);
    const role = isOwned(row) ? 'owner' : (shareRoot?.word ?? 'view');
    const settings = parsePageSettings(row.settings);
    // A single object literal and not a copy of `flatRowOf`, because copying and extending an object is many times
    // slower here.
    return {
      id: row.id,
      parent_id: row.parent_id,
      title: row.title ?? '',
      slug: row.slug,
      user_id: row.user_id ?? '',
      can_trash: isOwned(row),
      updated_at: row.updated_at,
      position: row.position ?? 0,
      root_id: rootId,
      creator_name: personNames.get(row.user_id ?? '') ?? null,
      owner_id: row.owner_id ?? '',
      group: tree?.group ?? guessedGroupOf(row),
      project: projectId === null ? null : { id: projectId, name: projectNames.get(projectId) ?? '' },
      my_role: role,
      can_delete: isOwned(row) || shareRoot?.can_delete === true,
      locked: flagOf(settings, 'locked'),
      wide_mode: flagOf(settings, 'wide_mode'),
      small_text: flagOf(settings, 'small_text'),
      archived: Boolean(row.archived_at),
      created_at: row.created_at,
      is_favorite: favorites.has(row.id),
      permissions: PERMISSION_READERS.includes(role) ? pagePermissionsAddress(row.id) : null,
      public: Boolean(row.public_at),
      share_root_id: row.share_root_id ?? row.id,
      follows: row.inherits === 1,
    };
  }

  const readable = rows.filter(
    (row) => !row.deleted_at && (isOwned(row) || shareRoots.has(row.share_root_id)),
  );
  const archived = newestFirst(readable, 'archived_at');
  return {
    pages: readable.filter((row) => !row.archived_at).map(pageRowOf),
    archived: archived.map(flatRowOf),
    archivedPages: archived.map(pageRowOf),
    trash: newestFirst(rows.filter(isOwned), 'deleted_at').map(flatRowOf),
    projects: reach.projects,
  };
}

/** Sorts by `time`, and leaves out the rows without it. */
function newestFirst(rows: readonly TreeRow[], time: 'archived_at' | 'deleted_at'): TreeRow[] {
  return rows
    .filter((row) => row[time])
    .sort((first, second) => (second[time] ?? '').localeCompare(first[time] ?? ''));
}
