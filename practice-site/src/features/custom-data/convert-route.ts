/*
 * Turns a table row into a document page and, if asked, trashes the row afterwards.
 */
import { convertRowEndpoint } from '@velmora/core/custom-data/row/convert-row';
import { documentPathOf } from '@velmora/core/document/page-address';
import { serve } from '../../kit/serve';
import { requireEditable } from '../document/page-rights';
import { rowBody } from './row-body';
import { tellOfChange } from './row-changes';
import { createRowReader } from './row-reader';
import { titleSeen } from './sent-value';

/** Makes a page of a row's title and body. The row stays, or goes to the trash. */
export const convertRoute = serve(convertRowEndpoint, ({ person, params, body, socketId }, site) => {
  const { parent_id: parentId, delete_row: deletesRow } = body;
  const reader = createRowReader(site, person.id);
  // Trashing needs the delete right, so it is checked before the page is made.
  const row = reader.require(params.id, deletesRow ? 'delete' : 'view');
  if (parentId !== null) requireEditable(site, person.id, parentId);

  // The Cached Copy is preferred as the body; the log is read when there is none.
  const id = site.services.pages.make({
    personId: person.id,
    parentId,
    title: titleSeen(reader, row) ?? '',
    body: rowBody.copy(site, row.id).content ?? rowBody.read(site, row.id),
  });
  // Comes last, so a failure while making the page leaves the row in place.
  if (deletesRow) tellOfChange(site, row.id, ['state'], socketId, { trashedAt: site.time() });
  return { id, parent_id: parentId, link: documentPathOf({ id }) };
});
