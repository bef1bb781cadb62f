/*
 * Serves the requests that create, read, change, convert and delete single rows. Each handler
 * makes its own row reader for the person who asks, and apart from creation it gets the row
 * through `require`, which refuses before anything is written. A view named in the request narrows
 * or widens what the person may do with the title, the body and the fields. Changes of state such
 * as pinning or trashing share one factory, `step`, and differ only in the right they need and the
 * properties they set.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { editsEntry, seesEntry } from '@velmora/core/custom-table/table/field-access';
import { documentPathOf } from '@velmora/core/document/page-address';
import { refusal } from '../../kit/refusal';
import { type Route, serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { NOT_ALLOWED } from '../../shared/permission/rights';
import { tableRights } from '../custom-table/table-rights';
import { requireEditable } from '../document/page-rights';
import { markChanged } from './change-marks';
import { rowAnswer } from './row-answer';
import { rowBody } from './row-body';
import { clearValues, deleteRowForGood, saveValues, tellOfChange } from './row-changes';
import { rowHistory } from './row-history';
import { createRowReader } from './row-reader';
import type { RowRight } from './row-rights';
import type { StoredRow } from './stored-row';
import { requireTitle, writeDefaults } from './write-values';

export const rowRoutes = [
  serve(rowEndpoints.create, ({ person, body }, site) => {
    const { custom_table_id: tableId } = body;
    tableRights.require(site, person.id, tableId, 'create_rows');
    const reader = createRowReader(site, person.id);
    // The view is looked up before the row is added, so a request that names a view the person may
    // not open leaves no new row behind.
    const view = reader.viewNamed(body);
    const id = site.services.customData.addRow(tableId, { ownerId: person.id });
    if (view) writeDefaults(site, id, view);
    markChanged(site, tableId, 'rows');
    return rowAnswer(reader, site.tables.customRows.get(id)!, { view });
  }),

  serve(rowEndpoints.read, ({ person, params, query }, site) => {
    const reader = createRowReader(site, person.id);
    return rowAnswer(reader, reader.require(params.id, 'view'), { view: reader.viewNamed(query) });
  }),

  serve(rowEndpoints.update, ({ person, params: { id }, body, socketId }, site) => {
    const reader = createRowReader(site, person.id);
    const row = reader.require(id, 'edit');
    const view = reader.viewNamed(body);
    const rights = reader.rightsFor(row, view)?.fields;
    const { title, content, custom_table_id: tableId } = body;
    // Only the parts that were sent are checked, and both checks come before the first write. A
    // request with an allowed title and a forbidden content therefore changes neither.
    if (
      (title !== undefined && !editsEntry(rights, 'title')) ||
      (content !== undefined && !editsEntry(rights, 'content'))
    ) {
      return refusal(403, NOT_ALLOWED);
    }

    rowHistory.track(site, id, { personId: person.id }, () => {
      if (title !== undefined) {
        requireTitle(view, title);
        tellOfChange(site, id, ['title'], socketId, { title });
      }
      if (content !== undefined) {
        // The body does not go through `tellOfChange`, so this branch sets the time of the update
        // and marks the table's rows and bodies as changed by itself.
        rowBody.storeCopy(site, id, content);
        site.tables.customRows.patch(id, { updatedAt: site.time() });
        markChanged(site, row.tableId, 'rows', 'bodies');
      }
      if (tableId !== undefined && tableId !== row.tableId) {
        // Edit rights on the row are not enough to move it: the person must also be allowed to
        // create rows in the table that receives it. Naming the table the row is already in skips
        // this whole step.
        tableRights.require(site, person.id, tableId, 'create_rows');
        clearValues(site, id);
        // Marks the table that the row leaves, so this must come before `tellOfChange` is given
        // the new table's id.
        markChanged(site, row.tableId, 'rows');
        tellOfChange(site, id, ['table'], socketId, { tableId });
      }
    });
    // The named view may belong to the table that the row has just left, so an answer to a request
    // with a table id is built without a view.
    return rowAnswer(reader, site.tables.customRows.get(id)!, { view: tableId ? null : view });
  }),

  serve(rowEndpoints.saveValues, ({ person, params: { id }, body, socketId }, site) => {
    const reader = createRowReader(site, person.id);
    const view = reader.viewNamed(body);
    const row = reader.require(id, 'edit');
    saveValues(reader, row, body.values, view, socketId);
    return rowAnswer(reader, site.tables.customRows.get(id)!, { view });
  }),

  /** Turns a row into a page of the person who asks, with the title and the body that they see. */
  serve(rowEndpoints.convert, ({ person, params: { id }, body }, site) => {
    const { parent_id: parentId, delete_row: deletesRow } = body;
    const reader = createRowReader(site, person.id);
    // Converting with `delete_row` also puts the row in the trash, so it needs the delete right
    // instead of the edit right.
    const row = reader.require(id, deletesRow ? 'delete' : 'edit');
    const rights = reader.rightsFor(row, reader.viewNamed(body))?.fields;
    if (parentId !== null) requireEditable(site, person.id, parentId);
    // A hidden title becomes an empty one and a hidden body is left out, so the new page shows its
    // owner nothing that the row's card kept from them. The stored copy of the body is preferred,
    // and `read` is used only when that copy has no content.
    const pageId = site.services.pages.make({
      personId: person.id,
      parentId,
      title: seesEntry(rights, 'title') ? row.title : '',
      body: seesEntry(rights, 'content')
        ? (rowBody.copy(site, id).content ?? rowBody.read(site, id))
        : undefined,
    });
    // Null changes nothing for a row that is kept, since `require` without `inTrash` only finds
    // rows that are not in the trash.
    tellOfChange(site, id, ['state'], null, { trashedAt: deletesRow ? site.time() : null });
    return pageReply(site, pageId);
  }),

  step('pin', 'edit', (site) => ({ pinnedAt: site.time() })),
  step('unpin', 'edit', () => ({ pinnedAt: null })),
  step('archive', 'edit', (site) => ({ archivedAt: site.time() })),
  step('unarchive', 'edit', () => ({ archivedAt: null })),
  step('trash', 'delete', (site) => ({ trashedAt: site.time() })),
  step('restore', 'delete', () => ({ trashedAt: null }), true),

  serve(rowEndpoints.forceDelete, ({ person, params: { id } }, site) => {
    const reader = createRowReader(site, person.id);
    // Two conditions apply here. The row must already be in the trash, and the person must own the
    // row or its table, so a delete right from a Grant List alone ends in a 403.
    if (!reader.mayDeleteForever(reader.require(id, 'delete', true))) return refusal(403, NOT_ALLOWED);
    deleteRowForGood(site, id);
    return undefined;
  }),
];

type Step = 'pin' | 'unpin' | 'archive' | 'unarchive' | 'trash' | 'restore';

/**
 * Must stay a function declaration, because `rowRoutes` calls it above this point while the module
 * loads. `change` is a function so that `site.time()` is read at each request and not once at
 * loading. With `inTrash` left false a trashed row is not found, so it can't be pinned or trashed
 * again; only restoring passes true.
 */
function step(
  name: Step,
  right: RowRight,
  change: (site: Site) => Partial<StoredRow>,
  inTrash = false,
): Route {
  return serve(rowEndpoints[name], ({ person, params: { id }, socketId }, site) => {
    createRowReader(site, person.id).require(id, right, inTrash);
    tellOfChange(site, id, ['state'], socketId, change(site));
  });
}

function pageReply(site: Site, pageId: string) {
  const { id, parent_id } = site.tables.document_pages.get(pageId)!;
  return { id, parent_id, link: documentPathOf({ id }) };
}
