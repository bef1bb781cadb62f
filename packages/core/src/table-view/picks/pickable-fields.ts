import type { BuiltinField } from '../../custom-table/table/builtin-names';

/** What a pick reads of one field, while its table is edited. */
export interface PickableField {
  /** Absent for a field that is not saved yet. */
  id?: number;
  name: string;
  type: string;
  is_hidden: boolean;
}

/**
 * The field list of a box that edits a table. A pick names a field by its client key, since a new field has no id yet.
 */
export interface PickableFields {
  /** The client keys, in field order. */
  order: readonly string[];
  /** By client key. */
  drafts: Readonly<Record<string, PickableField>>;
  builtinHidden: Readonly<Record<BuiltinField, boolean>>;
  /** As they were typed. */
  builtinLabels: Readonly<Record<BuiltinField, string>>;
}

/** The keys of the fields that a view can use, in field order. It cannot use hidden ones. */
export const visibleKeysOf = (
  { order, drafts }: Pick<PickableFields, 'order' | 'drafts'>,
  takes: (type: string) => boolean,
): string[] =>
  order.filter((key) => {
    const field = drafts[key];
    return field !== undefined && !field.is_hidden && takes(field.type);
  });

export const fieldLabelOf = (field: Pick<PickableField, 'name'> | undefined): string =>
  field?.name.trim() || '（未命名欄位）';

export interface PickOption {
  value: string;
  label: string;
}
