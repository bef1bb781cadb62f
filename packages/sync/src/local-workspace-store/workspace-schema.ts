import { Schema } from '@powersync/common';
import { KeptViewSchema } from '../custom-table/kept-view-schema';
import { RowBodySchema } from '../custom-table/row-body-schema';
import { TableChangeMarkSchema } from '../custom-table/table-change-mark-schema';
import { DocumentSchema } from '../document/document-schema';
import { AppSchema } from '../local-chat-store/app-schema';

/**
 * All tables of the local database. Synced tables are read-only here: a row that is written on the device would wait
 * for an upload that never happens, and would block the sync permanently.
 */
export const WorkspaceSchema = new Schema(
  [AppSchema, DocumentSchema, TableChangeMarkSchema, KeptViewSchema, RowBodySchema].flatMap(
    (schema) => schema.tables,
  ),
);

/** The rows of every table, each with its `id`. */
export type WorkspaceRows = (typeof AppSchema)['types'] &
  (typeof DocumentSchema)['types'] &
  (typeof TableChangeMarkSchema)['types'] &
  (typeof KeptViewSchema)['types'] &
  (typeof RowBodySchema)['types'];
