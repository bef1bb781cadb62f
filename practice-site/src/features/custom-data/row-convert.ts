/*
 * Serves the request that copies a row into a new page and, if asked, moves the row to the trash.
 * All rights are checked before the page is made, so a refused request leaves nothing behind.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { seesEntry } from '@velmora/core/custom-table/table/field-access';
import { documentPathOf } from '@velmora/core/document/page-address';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { requireEditable } from '../document/page-rights';
import { rowBody } from './row-body';
import { tellOfChange } from './row-changes';
import { createRowReader } from './row-reader';

/** Turns a row into a page of the person who asks, with the title and the body that they see. */
export const convertRoute = serve(rowEndpoints.convert, ({ person, params: { id }, body }, site) => {
  const { parent_id: parentId, delete_row: deletesRow } = body;
  const reader = createRowReader(site, person.id);
  // Trashing the row needs the right to delete it; otherwise the right to edit is enough.
  const row = reader.require(id, deletesRow ? 'delete' : 'edit');
  const rights = reader.rightsFor(row, reader.viewNamed(body))?.fields;
  if (parentId !== null) requireEditable(site, person.id, parentId);
  // A hidden title becomes empty text and a hidden body is not passed on. The cached copy of the
  // body is preferred, and `rowBody.read` is used only if there is none.
  const pageId = site.services.pages.make({
    personId: person.id,
    parentId,
    title: seesEntry(rights, 'title') ? row.title : '',
    body: seesEntry(rights, 'content')
      ? (rowBody.copy(site, id).content ?? rowBody.read(site, id))
      : undefined,
  });
  tellOfChange(site, id, ['state'], null, { trashedAt: deletesRow ? site.time() : null });
  return pageReply(site, pageId);
});

function pageReply(site: Site, pageId: string) {
  const { id, parent_id } = site.tables.document_pages.get(pageId)!;
  return { id, parent_id, link: documentPathOf({ id }) };
}
