/**
 * The types of a table's fields, in the order of every list that is derived from them. What differs by type stands
 * in tables over this union, such as `FIELD_TYPE_TRAITS`, so that a new type is a list of type errors.
 */
export type CustomTableFieldType =
  | 'string'
  | 'number'
  | 'datetime'
  | 'checkbox'
  | 'url'
  | 'email'
  | 'phone'
  | 'select'
  | 'user'
  | 'picture'
  | 'relation'
  | 'created_at'
  | 'updated_at'
  | 'created_by'
  | 'row_id'
  | 'rollup'
  | 'formula';
