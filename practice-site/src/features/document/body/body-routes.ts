/*
 * Serves the body of a page: its log of updates, the saved copy of its content, and the pictures,
 * files and bookmarks put into it. Each route checks the person's right on the page before it
 * reads or changes anything. Updates are appended to the log, while a whole content replaces the
 * copy and is tracked in the page's history.
 */
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { serve } from '../../../kit/serve';
import { bookmarkOf, importFile, importPicture } from '../../../shared/live-body/body-imports';
import { pageHistory } from '../page-history';
import { pageRights, requireEditable, requireWritable } from '../page-rights';
import { editPage, pageOf, REMAP_KEY, settingsOf, settingsWith } from '../page-row';
import { pageBody } from './stored-body';

export const bodyRoutes = [
  serve(pageEndpoints.readUpdates, ({ person, params: { id } }, site) => {
    pageRights.require(site, person.id, id, 'view');
    const { content, writtenAt } = pageBody.copy(site, id);
    // The replacements of a copied page, or null if it has none or they were already consumed.
    const remap = settingsOf(pageOf(site, id))[REMAP_KEY] ?? null;
    return {
      data: pageBody.log(site, id),
      content,
      remap,
      bodyWrittenOutside: writtenAt !== null,
    };
  }),

  serve(pageEndpoints.sendUpdate, ({ person, params: { id }, body: { payload }, socketId }, site) => {
    requireWritable(site, person.id, id);
    pageBody.append(site, id, payload, socketId);
  }),

  serve(pageEndpoints.saveContent, ({ person, params: { id }, body }, site) => {
    requireWritable(site, person.id, id);
    // The copy is stored inside the callback, so that the history can track this change under the
    // person's id.
    pageHistory.track(site, id, { personId: person.id }, () => pageBody.storeCopy(site, id, body.content));
    editPage(site, id);
  }),

  serve(pageEndpoints.claimSeed, ({ person, params: { id } }, site) => {
    requireWritable(site, person.id, id);
    return pageBody.claimSeed(site, id);
  }),

  serve(pageEndpoints.consumeRemap, ({ person, params: { id } }, site) => {
    const page = requireEditable(site, person.id, id);
    // After this, readUpdates answers null for the remap.
    site.tables.document_pages.patch(id, { settings: settingsWith(page, { [REMAP_KEY]: undefined }) });
  }),

  serve(pageEndpoints.importImage, ({ person, params, body }, site) => {
    requireWritable(site, person.id, params.id);
    return importPicture(site, body.url);
  }),
  serve(pageEndpoints.importFile, ({ person, params, body }, site) => {
    requireWritable(site, person.id, params.id);
    return importFile(site, body.url);
  }),
  serve(pageEndpoints.createBookmark, ({ person, params, body }, site) => {
    requireWritable(site, person.id, params.id);
    return bookmarkOf(body.url);
  }),
];
