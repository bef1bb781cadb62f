import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { seesEntry } from '@velmora/core/custom-table/table/field-access';
import { documentPathOf } from '@velmora/core/document/page-address';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { makeOnce } from '../../shared/make-once';
import { requireEditable } from '../document/page-rights';
import { movePage } from '../document/tree/move-page';
import { rowBody } from './row-body';
import { tellOfChange } from './row-changes';
import { createRowReader } from './row-reader';

/** Turns a row into a page of the person who asks, with the title and the body that they see. */
export const convertRoute = serve(rowEndpoints.convert, ({ person, params: { id }, body }, site) => {
  const { parent_id: parentId, delete_row: deletesRow, client_key: key } = body;
  const reader = createRowReader(site, person.id);
  const right = deletesRow ? 'delete' : 'edit';
  const make = () => {
    const row = reader.require(id, right);
    const rights = reader.rightsFor(row, reader.viewNamed(body))?.fields;
    if (parentId !== null) requireEditable(site, person.id, parentId);
    return site.services.pages.make({
      personId: person.id,
      parentId,
      title: seesEntry(rights, 'title') ? row.title : '',
      body: seesEntry(rights, 'content')
        ? (rowBody.copy(site, id).content ?? rowBody.read(site, id))
        : undefined,
    });
  };
  const moveAgain = (made: string) => {
    reader.require(id, right, !!site.tables.customRows.get(id)?.trashedAt);
    movePage(site, person.id, made, parentId, Infinity);
  };
  const pageId = makeOnce(site, person.id, key, make, moveAgain);
  tellOfChange(site, id, ['state'], null, { trashedAt: deletesRow ? site.time() : null });
  return pageReply(site, pageId);
});

function pageReply(site: Site, pageId: string) {
  const { id, parent_id } = site.tables.document_pages.get(pageId)!;
  return { id, parent_id, link: documentPathOf({ id }) };
}
