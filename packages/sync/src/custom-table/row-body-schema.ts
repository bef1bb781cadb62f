import { column, Schema, Table } from '@powersync/common';

const { text, integer } = column;
const localOnly = true;

export const RowBodySchema = new Schema({
  /** The id is that of the table row to which the body belongs. */
  row_body_copies: new Table(
    {
      user_id: text,
      table_id: text,
      updates_json: text,
      last_id: integer,
      content_json: text,
      mark_known: integer,
      mark_bodies_changed_at: text,
      kept_at: text,
    },
    { localOnly, indexes: { kept: ['kept_at'] } },
  ),
  /** Has one row for each update since the copy was written, so that the copy need not be written again. */
  row_body_extras: new Table(
    { row_id: text, position: integer, payload: text },
    { localOnly, indexes: { row: ['row_id', 'position'] } },
  ),
});
