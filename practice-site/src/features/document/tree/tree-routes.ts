/*
 * Answers the requests that change the page tree. Every handler has the person's rights checked
 * before it changes anything, either here or inside `movePage`, and leaves work on whole subtrees
 * to the functions beside this one.
 */
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import { found, invalid } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import type { Site } from '../../../kit/site';
import { requirePlace } from '../../../shared/permission/places';
import { pageHistory } from '../page-history';
import { pageRights, requireEditable, requireWritable } from '../page-rights';
import { editPage, isLocked, settingsWith } from '../page-row';
import { addPage } from './add-page';
import { duplicatePage } from './duplicate-page';
import { movePage } from './move-page';
import { bringBack, deleteForGood, putAway } from './put-away';

/**
 * Compared with `length`, which counts UTF-16 units: 255 pass, 256 do not, and most emoji count as
 * two or more.
 */
const LONGEST_TITLE = 255;

export const treeRoutes = [
  serve(pageEndpoints.create, ({ person, body }, site) => {
    const { parent_id: parentId, place = PRIVATE_PLACE } = body;
    if (parentId !== null) requireEditable(site, person.id, parentId);
    // Under a parent, `place` is ignored, because the page takes its project from the parent.
    const projectId = parentId === null ? requirePlace(site, person.id, place) : null;
    return { id: addPage(site, { personId: person.id, parentId, projectId }).id };
  }),

  serve(pageEndpoints.update, ({ person, params: { id }, body }, site) => {
    // A body without a title is a move. `movePage` makes its own checks.
    if (!('title' in body)) {
      movePage(site, person.id, id, body.parent_id, body.position);
      return {};
    }
    requireWritable(site, person.id, id);
    if (body.title.length > LONGEST_TITLE) return invalid({ title: [`標題最多 ${LONGEST_TITLE} 個字。`] });
    return pageHistory.track(site, id, { personId: person.id }, () => editPage(site, id, body));
  }),

  serve(pageEndpoints.duplicate, ({ person, params: { id } }, site) => {
    // Viewing is enough, because the copy goes to the person's 私人 if they may not create it beside
    // the original.
    pageRights.require(site, person.id, id, 'view');
    return { id: duplicatePage(site, person.id, id) };
  }),

  serve(pageEndpoints.archive, ({ person, params: { id } }, site) => {
    pageRights.require(site, person.id, id, 'own');
    putAway(site, id, 'archived_at');
  }),

  serve(pageEndpoints.unarchive, ({ person, params: { id } }, site) => {
    pageRights.require(site, person.id, id, 'own');
    // Pages below that were archived at another time stay archived.
    bringBack(site, id, 'archived_at');
  }),

  serve(pageEndpoints.delete, ({ person, params: { id } }, site) => {
    pageRights.require(site, person.id, id, 'delete');
    putAway(site, id, 'deleted_at');
  }),

  serve(pageEndpoints.restore, ({ person, params: { id } }, site) => {
    requireOwn(site, person.id, id);
    bringBack(site, id, 'deleted_at');
  }),

  serve(pageEndpoints.forceDelete, ({ person, params: { id } }, site) => {
    // Only a page that is already in 已刪除 may go for good, since its whole subtree loses its
    // bodies, lists and history.
    found(requireOwn(site, person.id, id).deleted_at);
    deleteForGood(site, id);
  }),

  serve(pageEndpoints.toggleLock, ({ person, params: { id } }, site) => {
    // A locked page has to pass this check too, or nobody could unlock it.
    const page = requireEditable(site, person.id, id);
    const locked = !isLocked(page);
    editPage(site, id, { settings: settingsWith(page, { locked }) });
    return { locked };
  }),

  serve(pageEndpoints.saveSettings, ({ person, params: { id }, body }, site) =>
    editPage(site, id, { settings: settingsWith(requireEditable(site, person.id, id), body) }),
  ),

  serve(pageEndpoints.toggleFavorite, ({ person, params: { id } }, site) => {
    pageRights.require(site, person.id, id, 'view');
    const favorites = site.tables.document_page_favorites;
    const star = { page_id: id, user_id: person.id };
    // This is the new state, not the old one: true if there was no star yet.
    const favorite = !favorites.find(star);
    if (favorite) favorites.add(star);
    else favorites.removeWhere(star);
    return { favorite };
  }),
];

/** Finds a page of the person's own, in 已刪除 too. */
function requireOwn({ tables }: Site, personId: string, id: string) {
  // A missing page and somebody else's page end in the same answer, so the reply does not tell
  // them apart.
  const page = tables.document_pages.get(id);
  return found(page?.owner_id === personId && page);
}
