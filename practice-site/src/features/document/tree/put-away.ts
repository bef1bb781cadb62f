import type { Site } from '../../../kit/site';
import { pageBody } from '../body/stored-body';
import { pageHistory } from '../page-history';
import { pageRights } from '../page-rights';
import { isLive, pageOf } from '../page-row';
import { changeParent } from './move-page';
import { subtreeOf } from './subtree';

/** The column that tells when a page went to 封存 or to 已刪除. */
export type PutAwayColumn = 'archived_at' | 'deleted_at';

/**
 * Moves a page and its subtree to 封存 or 已刪除. All of them get the same time, by which `bringBack` finds them. A page
 * that was already there keeps its own time.
 */
export function putAway(site: Site, id: string, column: PutAwayColumn): void {
  const time = site.time();
  for (const page of subtreeOf(site, id))
    if (!page[column]) site.tables.document_pages.patch(page.id, { [column]: time });
}

/** Brings back what was put away with the page. If its parent is still in 封存 or 已刪除, it comes back at the top level. */
export function bringBack(site: Site, id: string, column: PutAwayColumn): void {
  const time = pageOf(site, id)[column];
  if (!time) return;
  for (const page of subtreeOf(site, id))
    if (page[column] === time) site.tables.document_pages.patch(page.id, { [column]: null });

  const page = pageOf(site, id);
  const parent = page.parent_id ? pageOf(site, page.parent_id) : null;
  if (parent && (parent.deleted_at || (isLive(page) && !isLive(parent)))) changeParent(site, page, null);
}

export function deleteForGood(site: Site, rootId: string): void {
  for (const { id } of subtreeOf(site, rootId)) {
    site.tables.document_pages.remove(id);
    site.tables.document_page_favorites.removeWhere({ page_id: id });
    pageBody.remove(site, id);
    pageRights.lists.remove(site, id);
    pageHistory.remove(site, id);
  }
}
