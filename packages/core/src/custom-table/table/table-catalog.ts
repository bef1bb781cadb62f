import type { PlaceProject } from '../../sharing/place-groups';
import type { CustomTableField } from '../field/custom-table-field';
import type { CustomTable } from './custom-table';

/** The tables that the settings of a field need. */
export interface TableCatalog {
  /** Whether the tables have been read at least once. */
  loaded: boolean;
  tables(): readonly CustomTable[];
  /** The projects of which the person is a member. */
  projects(): readonly PlaceProject[];
  /** Null for a table that the person may not open. */
  fieldsOf(tableId: string | null): readonly CustomTableField[] | null;
}

export interface ListedTables {
  loaded: boolean;
  tables: readonly CustomTable[];
  projects: readonly PlaceProject[];
}

export const tableCatalogOf = ({ loaded, tables, projects }: ListedTables): TableCatalog => ({
  loaded,
  tables: () => tables,
  projects: () => projects,
  fieldsOf: (tableId) => tables.find(({ id }) => id === tableId)?.fields ?? null,
});
