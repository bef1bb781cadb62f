import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { invalid, refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import { groupOfTree } from '../openable-pages';
import { mayReadPage, pageRights, requireEditable, requireWritable, withoutMember } from '../page-rights';
import { belongingOf, isLive, pageOf, shareRootIdOf, type PageRow } from '../page-row';
import { updateInheritedColumns, subtreeOf } from './subtree';

export function movePage(
  site: Site,
  personId: string,
  id: string,
  parentId: string | null,
  position: number,
) {
  const page = requireWritable(site, personId, id);
  const parent = parentId === null ? null : requireEditable(site, personId, parentId);
  if (subtreeOf(site, id).some((each) => each.id === parentId))
    throw invalid({ parent_id: ['不能把頁面移到它自己或它的子頁面底下。'] });
  // Otherwise anybody who may edit a page could take it away from its owner.
  if ((parent?.root_id ?? id) !== page.root_id && page.owner_id !== personId)
    throw refusal(403, '只有擁有者可以把頁面移出這棵文件樹。');

  if (parentId !== (page.parent_id ?? null)) changeParent(site, page, parent);
  putAmongSiblings(site, personId, id, position);
}

/** A page that moves to the top level keeps its owner and its place, and gets a copy of the Grant List it inherited. */
export function changeParent(site: Site, page: PageRow, parent: PageRow | null): void {
  const { lists } = pageRights;
  const pages = site.tables.document_pages;
  const from = belongingOf(page);
  const to = belongingOf(parent ?? page);
  if (!parent) lists.set(site, page.id, lists.get(site, shareRootIdOf(page)));

  for (const { id } of subtreeOf(site, page.id).filter(({ inherits }) => !inherits)) {
    if (to.projectId !== from.projectId) {
      lists.remove(site, id);
      pages.patch(id, { inherits: 1 });
    } else if (to.ownerId !== from.ownerId) {
      const formerOwner = { kind: MEMBER_KIND, id: from.ownerId, words: ['manage'] };
      lists.set(site, id, [...withoutMember(lists.get(site, id), to.ownerId), formerOwner]);
    }
  }
  pages.patch(page.id, { parent_id: parent?.id ?? null });
  updateInheritedColumns(site, page.id);
}

/** Numbers the siblings anew, with the page at `position`, or last if there are fewer. */
export function putAmongSiblings(site: Site, personId: string, id: string, position: number): void {
  const page = pageOf(site, id);
  const order = siblingsOf(site, personId, page)
    .filter((each) => each.id !== id)
    .toSpliced(Math.max(position, 0), 0, page);
  for (const [at, each] of order.entries())
    if (each.position !== at) site.tables.document_pages.patch(each.id, { position: at });
}

/** The siblings in the order of the person's sidebar. At the top level, these are the pages under the same heading. */
export function siblingsOf(site: Site, personId: string, page: PageRow): PageRow[] {
  const headingOf = (each: PageRow) => {
    const group = groupOfTree(site, personId, each);
    return group === 'project' ? each.project_id : group;
  };
  const heading = headingOf(page);
  return site.tables.document_pages
    .where({ parent_id: page.parent_id ?? null })
    .filter((each) => isLive(each) && mayReadPage(site, personId, each.id) && headingOf(each) === heading)
    .toSorted((one, other) => (one.position ?? 0) - (other.position ?? 0));
}
