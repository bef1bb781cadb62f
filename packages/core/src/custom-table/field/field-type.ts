/**
 * The types of a table's fields. Lists of types have this order. What is declared for each type is a `Record` over this
 * union, such as `FIELD_TYPE_TRAITS`, so that the type check finds what a new type needs.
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
