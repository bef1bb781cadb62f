import type { PlaceProject } from '../../sharing/place-groups';
import type { CustomTableField } from '../field/custom-table-field';
import type { CustomTable } from './custom-table';

/** The tables as the settings of a field read them. */
export interface TableCatalog {
  /** The table list was read at least once. */
  loaded: boolean;
  tables(): readonly CustomTable[];
  /** The projects that the reader is a member of. */
  projects(): readonly PlaceProject[];
  /** Null for a table that the reader does not reach. */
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
