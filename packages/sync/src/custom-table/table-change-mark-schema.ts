import { column, Schema, Table } from '@powersync/common';

export const TABLE_CHANGE_MARKS_TABLE = 'custom_table_change_marks';

/** Has one row for each table whose changes the site reports. Its id is the table's. */
export const TableChangeMarkSchema = new Schema({
  [TABLE_CHANGE_MARKS_TABLE]: new Table({
    rows_changed_at: column.text,
    fields_changed_at: column.text,
    views_changed_at: column.text,
    bodies_changed_at: column.text,
  }),
});
