/*
 * Works out what one person may open by asking the rights of every page that is not deleted. The
 * readable pages are found first, then reduced to one page per share root and one per tree, so the
 * answer holds rights and groups rather than a row for each page.
 */
import type { PageReach, PageRight, RootGroup } from '@velmora/core/document/page-reach';
import type { Site } from '../../kit/site';
import { projectsOf } from '../../shared/permission/places';
import { isProjectMember } from '../../shared/projects';
import { mayReadPage, pageRights } from './page-rights';
import { shareRootIdOf, type PageRow } from './page-row';

const STRONGEST_FIRST: PageRight[] = ['manage', 'edit', 'view'];

/** Which pages the person may open, and with which rights. It is sent with each Sync Token. */
export function openablePagesOf(site: Site, personId: string): PageReach {
  const pages = readablePagesOf(site, personId);
  const makers = new Set(pages.flatMap((page) => [page.user_id, page.owner_id]));
  // A later page replaces an earlier one with the same key. Any page of a share root will do,
  // since its rights are looked up through that root's list.
  const onePer = (keyOf: (page: PageRow) => string) => [...new Map(pages.map((page) => [keyOf(page), page]))];

  // A word is always found, because these pages have already passed the check for 'view', the last
  // one tried.
  return {
    share_roots: onePer(shareRootIdOf).map(([id, page]) => ({
      id,
      word: STRONGEST_FIRST.find((word) => pageRights.may(site, personId, page.id, word))!,
      can_delete: pageRights.may(site, personId, page.id, 'delete'),
    })),
    trees: onePer((page) => page.root_id ?? page.id).map(([root_id, page]) => ({
      root_id,
      group: groupOfTree(site, personId, page),
      project_id: page.project_id ?? null,
    })),
    projects: projectsOf(site, personId),
    people: site.tables.people.all().flatMap(({ id, name }) => (makers.has(id) ? [{ id, name }] : [])),
  };
}

/** Returns the pages that the person may read. They include archived pages, but no deleted ones. */
export function readablePagesOf(site: Site, personId: string): PageRow[] {
  // Rights are asked once per share root and reused. Deleted pages must be skipped before that:
  // they count as not found, so their false would be stored for live pages under the same root.
  const byShareRoot = new Map<string, boolean>();
  return site.tables.document_pages.all().filter((page) => {
    if (page.deleted_at) return false;
    const shareRootId = shareRootIdOf(page);
    if (!byShareRoot.has(shareRootId)) byShareRoot.set(shareRootId, mayReadPage(site, personId, page.id));
    return byShareRoot.get(shareRootId);
  });
}

/**
 * Membership is tested before ownership, so a member's own page in a project is 'project', not
 * 'private'.
 */
export function groupOfTree({ tables }: Site, personId: string, page: PageRow): RootGroup {
  if (page.project_id && isProjectMember(tables, personId, page.project_id)) return 'project';
  return page.owner_id === personId ? 'private' : 'shared';
}
