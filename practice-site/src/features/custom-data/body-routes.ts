/*
 * Serves the body of a table row: reading and sending its updates, claiming the right to insert a
 * prepared body, and importing pictures, files and bookmarks into it. Each route first calls
 * requireBody, which checks both the row and the view named in the request. Only then does it
 * reach the log or fetch anything.
 */
import { rowBodyEndpoints } from '@velmora/core/custom-data/row/row-body-endpoints';
import { editsEntry, seesEntry } from '@velmora/core/custom-table/table/field-access';
import type { ViewKeys } from '@velmora/core/table-view/view-ref';
import { refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { bookmarkOf, importFile, importPicture } from '../../shared/live-body/body-imports';
import { NOT_ALLOWED } from '../../shared/permission/rights';
import { markChanged } from './change-marks';
import { rowBody } from './row-body';
import { createRowReader } from './row-reader';

export const bodyRoutes = [
  serve(rowBodyEndpoints.readUpdates, ({ person, params: { id }, query }, site) => {
    // Reading needs just the view right; the other routes here ask for edit, even the one that
    // reads a bookmark.
    requireBody(site, person.id, id, query, 'view');
    const updates = rowBody.updates(site, id);
    const { content, writtenAt } = rowBody.copy(site, id);
    // Only later updates are sent if the device has exactly those before them.
    const heldCount = updates.findIndex((update) => String(update.id) === query.after) + 1;
    // With five updates, a device that names the third and holds 3 gets the last two. If it holds
    // 2, or names an unknown update, it gets all five and "after" is null, as there is nothing to
    // continue from.
    const isLater = heldCount > 0 && heldCount === Number(query.held);
    return {
      data: updates.slice(isLater ? heldCount : 0).map(({ payload }) => payload),
      content,
      bodyWrittenOutside: writtenAt !== null,
      last_id: updates.at(-1)?.id ?? null,
      after: isLater ? updates[heldCount - 1]!.id : null,
    };
  }),

  serve(rowBodyEndpoints.sendUpdate, ({ person, params: { id }, body, socketId }, site) => {
    // The table to mark comes from the stored row, not from the request.
    const { tableId } = requireBody(site, person.id, id, body, 'edit');
    rowBody.append(site, id, body.payload, socketId);
    markChanged(site, tableId, 'bodies');
  }),

  // Of the windows that show a body written by an agent or a workflow, only one may insert it into the log.
  serve(rowBodyEndpoints.claimSeed, ({ person, params: { id }, body }, site) => {
    requireBody(site, person.id, id, body, 'edit');
    return rowBody.claimSeed(site, id);
  }),

  serve(rowBodyEndpoints.importPicture, ({ person, params: { id }, body }, site) => {
    requireBody(site, person.id, id, body, 'edit');
    return importPicture(site, body.url);
  }),
  serve(rowBodyEndpoints.importFile, ({ person, params: { id }, body }, site) => {
    requireBody(site, person.id, id, body, 'edit');
    return importFile(site, body.url);
  }),
  serve(rowBodyEndpoints.readBookmark, ({ person, params: { id }, query }, site) => {
    requireBody(site, person.id, id, query, 'edit');
    return bookmarkOf(query.url);
  }),
];

/** Returns the row if the person may see or edit its body through the view that the request names. */
function requireBody(site: Site, personId: string, id: string, keys: ViewKeys, right: 'view' | 'edit') {
  const reader = createRowReader(site, personId);
  const row = reader.require(id, right);
  // A right to the row is not enough: the view's field rights must also include the "content"
  // entry.
  const rights = reader.rightsFor(row, reader.viewNamed(keys))?.fields;
  if (!(right === 'edit' ? editsEntry : seesEntry)(rights, 'content')) throw refusal(403, NOT_ALLOWED);
  return row;
}
