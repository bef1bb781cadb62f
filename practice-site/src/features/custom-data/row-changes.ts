import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { ROW_CHANNEL_EVENTS, rowChannelName } from '@velmora/core/custom-data/row/row-channel';
import type { Site } from '../../kit/site';
import type { StoredView } from '../table-view/stored-view';
import { markChanged } from './change-marks';
import { rowBody } from './row-body';
import { rowHistory } from './row-history';
import type { RowReader } from './row-reader';
import { rowRights } from './row-rights';
import type { StoredRow } from './stored-row';
import { checkedValues, writeItems } from './write-values';

/** Which part of a row changed. The windows that have the row open are told. */
export type RowPart = 'title' | 'values' | 'table' | 'state';

/** Stores a change of a row with the edit time, and tells the other windows that show the row. */
export function tellOfChange(
  site: Site,
  id: string,
  parts: RowPart[],
  socketId: string | null = null,
  change: Partial<StoredRow> = {},
): void {
  const row = site.tables.customRows.patch(id, { ...change, updatedAt: site.time() })!;
  markChanged(site, row.tableId, 'rows');
  site.live.broadcast(rowChannelName(id), ROW_CHANNEL_EVENTS.touched, { parts }, socketId);
}

/** Saves values as a person's own edit, or refuses them all. */
export function saveValues(
  reader: RowReader,
  row: StoredRow,
  values: FieldValues,
  view: StoredView | null,
  socketId: string | null = null,
): void {
  const { site } = reader;
  const items = checkedValues(reader, row, values, view);
  rowHistory.track(site, row.id, { personId: reader.personId }, () => {
    for (const tableId of writeItems(site, row.id, items)) markChanged(site, tableId, 'rows');
  });
  tellOfChange(site, row.id, ['values'], socketId);
}

/** Removes all values of a row, and with them the other sides of its links. */
export function clearValues(site: Site, id: string): void {
  const row = site.tables.customRows.get(id)!;
  const { fields } = site.tables.customTables.get(row.tableId)!;
  const changedTables = writeItems(site, id, new Map(fields.map((field) => [field, []])));
  for (const tableId of changedTables) markChanged(site, tableId, 'rows');
}

/** Deletes a row for good. */
export function deleteRowForGood(site: Site, id: string): void {
  const { tableId } = site.tables.customRows.get(id)!;
  clearValues(site, id);
  site.tables.customRows.remove(id);
  rowBody.remove(site, id);
  rowHistory.remove(site, id);
  rowRights.lists.remove(site, id);
  markChanged(site, tableId, 'rows');
}
