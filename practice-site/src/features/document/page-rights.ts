import { DOCUMENT_PAGES_PATH } from '@velmora/core/document/page-endpoints';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { PRIVATE_PLACE, type SentGrant } from '@velmora/core/permission/permission-answer';
import { refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { definePermissions } from '../../shared/permission/define-permissions';
import type { Belonging } from '../../shared/permission/grantees';
import { DELETE, EDIT, MANAGE, VIEW } from '../../shared/permission/permission-kind';
import { projectChoicesOf } from '../../shared/permission/places';
import { belongingOf, isLocked, pageOf, shareRootIdOf, type PageRow } from './page-row';
import { updateInheritedColumns, subtreeOf } from './tree/subtree';

/** A page in 已刪除 is not found, not even by its owner. Only the routes of 已刪除 reach it. */
export const pageRights = definePermissions({
  name: 'page',
  path: DOCUMENT_PAGES_PATH,
  rights: [MANAGE, EDIT, DELETE, VIEW],
  move: 'keep',
  starting: { members: ['edit'], executors: ['edit'] },
  find({ tables }, id) {
    const page = tables.document_pages.get(id);
    return page && !page.deleted_at ? { ...belongingOf(page), listId: shareRootIdOf(page) } : undefined;
  },
  write: (site, id, belonging, body): void => saveTree(site, id, belonging, body.follows),
  moreAnswer: (site, id, personId): Record<string, unknown> => followFieldsOf(site, id, personId),
});

export const mayReadPage = (site: Site, personId: string, id: unknown) =>
  pageRights.may(site, personId, String(id), 'view');

/** Returns the page if the person may edit it. Throws a refusal for others, and for a page in 封存. */
export function requireEditable(site: Site, personId: string, id: string): PageRow {
  pageRights.require(site, personId, id, 'edit');
  const page = pageOf(site, id);
  if (page.archived_at) throw refusal(403, '頁面已封存。');
  return page;
}

/** Call it for what is forbidden on a locked page: changing the title, the body or the Custom Link, and moving it. */
export function requireWritable(site: Site, personId: string, id: string): PageRow {
  const page = requireEditable(site, personId, id);
  if (isLocked(page)) throw refusal(403, '頁面已鎖定。');
  return page;
}

/** Removes a new owner from the list, because a Grant List never names the owner, who has every right anyway. */
export const withoutMember = (list: SentGrant[], personId: string) =>
  list.filter(({ kind, id }) => kind !== MEMBER_KIND || id !== personId);

/**
 * Saves the owner and the place for the whole tree, even if they were changed on a page below its root. `follows` only
 * concerns the page itself.
 */
function saveTree(site: Site, id: string, to: Belonging, follows: unknown): void {
  const { tables } = site;
  const { lists } = pageRights;
  const page = pageOf(site, id);
  const rootId = page.root_id ?? id;
  const moves = to.projectId !== belongingOf(page).projectId;

  if (page.parent_id && typeof follows === 'boolean')
    tables.document_pages.patch(id, { inherits: Number(follows) });
  tables.document_pages.patch(rootId, { owner_id: to.ownerId, project_id: to.projectId });
  updateInheritedColumns(site, rootId);

  for (const holder of listHoldersOf(site, rootId)) {
    if (holder.id === id) continue;
    const list = lists.get(site, holder.id);
    lists.set(site, holder.id, withoutMember(moves ? lists.moved(site, list, to) : list, to.ownerId));
  }
}

function followFieldsOf(site: Site, id: string, personId: string) {
  const { lists } = pageRights;
  const page = pageOf(site, id);
  const here = belongingOf(page);
  const otherPlaces = personId === here.ownerId ? projectChoicesOf(site, personId) : [];
  const perPlace = <Value>(valueIn: (there: Belonging) => Value) =>
    Object.fromEntries(
      otherPlaces
        .filter((projectId) => projectId !== here.projectId)
        .map((projectId) => [projectId ?? PRIVATE_PLACE, valueIn({ ...here, projectId })]),
    );

  const parentListOf = (holder: PageRow) => {
    const list = lists.get(site, holder.id);
    return {
      // A page may be shared with somebody who may not know of the pages above it.
      title: mayReadPage(site, personId, holder.id) ? holder.title : '上層頁面',
      grants: lists.described(site, list, here.projectId),
      moved: perPlace((there) => lists.described(site, lists.moved(site, list, there), there.projectId)),
    };
  };

  const otherRows = listHoldersOf(site, page.root_id ?? id)
    .filter((holder) => holder.id !== shareRootIdOf(page))
    .flatMap((holder) => lists.get(site, holder.id));
  const lostIn = (there: Belonging) => {
    const kept = lists.moved(site, otherRows, there);
    const lost = otherRows.filter((row) => !kept.includes(row));
    const once = new Map(lost.map((row) => [`${row.kind}:${row.id}`, row]));
    return lists.described(site, [...once.values()], here.projectId);
  };

  return {
    follows: page.inherits === 1,
    parent_list: page.parent_id
      ? parentListOf(pageOf(site, shareRootIdOf(pageOf(site, page.parent_id))))
      : null,
    other_lists_lose: perPlace(lostIn),
  };
}

const listHoldersOf = (site: Site, rootId: string) =>
  subtreeOf(site, rootId).filter((page) => !page.inherits);
