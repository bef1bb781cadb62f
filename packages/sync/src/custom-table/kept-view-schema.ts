import { column, Schema, Table } from '@powersync/common';

const { text, integer } = column;
const localOnly = true;

export const KEPT_VIEW_RECENTS_TABLE = 'kept_view_recents';
export const KEPT_VIEW_COPIES_TABLE = 'kept_view_copies';
export const KEPT_VIEW_TABLES_TABLE = 'kept_view_tables';
export const KEPT_VIEW_ROWS_TABLE = 'kept_view_rows';
export const KEPT_VIEW_LISTS_TABLE = 'kept_view_lists';
export const KEPT_VIEW_EVENTS_TABLE = 'kept_view_events';
export const KEPT_VIEW_UNDATED_LINES_TABLE = 'kept_view_undated_lines';

/**
 * The views that are stored on this device for offline use, as the site has sent them. A copy's id consists of its
 * kind, a colon and the view's id. Rows that belong to a copy have its id in `copy_id`.
 */
export const KeptViewSchema = new Schema({
  [KEPT_VIEW_RECENTS_TABLE]: new Table({ kind: text, view_id: text, opened_at: text }, { localOnly }),
  [KEPT_VIEW_COPIES_TABLE]: new Table(
    {
      kind: text,
      view_id: text,
      table_id: text,
      view_json: text,
      extras_json: text,
      read_at: text,
      complete: integer,
      row_count: integer,
      kept_row_count: integer,
      kept_as: text,
      has_mark: integer,
      rows_changed_at: text,
      fields_changed_at: text,
      views_changed_at: text,
    },
    { localOnly },
  ),
  [KEPT_VIEW_TABLES_TABLE]: new Table({ table_json: text }, { localOnly }),
  [KEPT_VIEW_ROWS_TABLE]: new Table(
    { copy_id: text, position: integer, row_id: text, row_json: text },
    { localOnly, indexes: { copy: ['copy_id', 'position'], row: ['row_id'] } },
  ),
  [KEPT_VIEW_LISTS_TABLE]: new Table(
    { kind: text, view_order_json: text, projects_json: text },
    { localOnly },
  ),
  [KEPT_VIEW_EVENTS_TABLE]: new Table(
    { copy_id: text, start_ms: integer, end_ms: integer, event_json: text },
    { localOnly, indexes: { copy: ['copy_id', 'start_ms'] } },
  ),
  [KEPT_VIEW_UNDATED_LINES_TABLE]: new Table(
    { copy_id: text, position: integer, line_json: text },
    { localOnly, indexes: { copy: ['copy_id', 'position'] } },
  ),
});
