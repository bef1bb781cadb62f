/*
 * Tells saved rows from drafts by their null id, and finds a row's table in a given list, or null
 * if absent.
 */
import type { CustomTable } from '../../custom-table/table/custom-table';
import type { BoxRow, CustomDataRow } from './custom-data-row';

export const isSavedRow = (row: BoxRow): row is CustomDataRow => row.id !== null;

export const tableOfRow = <Table extends Pick<CustomTable, 'id'>>(
  tables: readonly Table[],
  row: Pick<BoxRow, 'custom_table_id'>,
): Table | null => tables.find(({ id }) => id === row.custom_table_id) ?? null;
