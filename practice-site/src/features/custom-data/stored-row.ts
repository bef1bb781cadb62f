import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import type { SiteTables } from '../../kit/feature';

declare module '../../kit/feature' {
  interface SiteRows {
    customRows: StoredRow;
  }
}

export interface StoredRow {
  id: string;
  tableId: string;
  ownerId: string;
  createdBy: string;
  title: string;
  /**
   * By field id, the items of the value in the form of `FIELD_VALUES`: one for a field with a single value. A field
   * without a value has no entry.
   */
  values: Record<string, unknown[]>;
  /** Whether the row follows the Grant List of its table, in place of having one of its own. */
  inherits: boolean;
  isPublic: boolean;
  slug: string | null;
  pinnedAt: string | null;
  archivedAt: string | null;
  trashedAt: string | null;
  createdAt: string;
  updatedAt: string;
}

export const stateOf = ({ trashedAt, archivedAt }: StoredRow): RowState =>
  trashedAt ? 'trash' : archivedAt ? 'archive' : 'rows';

export const rowsOfTable = (tables: SiteTables, tableId: string): StoredRow[] =>
  tables.customRows.all().filter((row) => row.tableId === tableId);

/** The rows that a 關聯 value links, without those in the trash or deleted for good. */
export const linkedRows = (tables: SiteTables, ids: readonly unknown[]): StoredRow[] =>
  ids.flatMap((id) => {
    const row = tables.customRows.get(String(id));
    return row && !row.trashedAt ? row : [];
  });
