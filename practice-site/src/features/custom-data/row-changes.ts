import { ROW_CHANNEL_EVENTS, rowChannelName } from '@velmora/core/custom-data/row/row-channel';
import type { Site } from '../../kit/site';
import { markChanged } from './change-marks';
import { rowBody } from './row-body';
import { rowHistory } from './row-history';
import { rowRights } from './row-rights';
import type { StoredRow } from './stored-row';
import { writeItems } from './write-values';

/** Which part of a row changed, as its open boxes are told. */
export type RowPart = 'title' | 'values' | 'table' | 'state';

/** Ends every change of a row: its edit time, the table's mark, and a word to the other windows that have it open. */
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

/** Takes every value away, and with them the other sides of its links. */
export function clearValues(site: Site, id: string): void {
  const row = site.tables.customRows.get(id)!;
  const { fields } = site.tables.customTables.get(row.tableId)!;
  const changedTables = writeItems(site, id, new Map(fields.map((field) => [field, []])));
  for (const tableId of changedTables) markChanged(site, tableId, 'rows');
}

/** Deletes a row for good. */
export function forgetRow(site: Site, id: string): void {
  const { tableId } = site.tables.customRows.get(id)!;
  clearValues(site, id);
  site.tables.customRows.remove(id);
  rowBody.remove(site, id);
  rowHistory.remove(site, id);
  rowRights.lists.remove(site, id);
  markChanged(site, tableId, 'rows');
}
