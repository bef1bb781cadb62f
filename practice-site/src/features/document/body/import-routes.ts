/*
 * Serves the import of pictures and files and the creation of bookmarks for a page body.
 */
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { serve } from '../../../kit/serve';
import { bookmarkOf, importFile, importPicture } from '../../../shared/live-body/body-imports';
import { requireWritable } from '../page-rights';

export const importRoutes = [
  serve(pageEndpoints.importImage, ({ person, params, body }, site) => {
    // The right on the page comes first, so that nothing is imported for a person who cannot write
    // there.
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
