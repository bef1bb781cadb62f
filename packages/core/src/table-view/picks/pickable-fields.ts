import type { BuiltinField } from '../../custom-table/table/builtin-names';

/** The properties of a field that matter for picking it. */
export interface PickableField {
  /** Missing for a field that is not saved yet. */
  id?: number;
  name: string;
  type: string;
  is_hidden: boolean;
}

/**
 * The fields of a table that is being edited. They are identified by client keys, because a new field has no id yet.
 */
export interface PickableFields {
  /** The client keys in the order of the fields. */
  order: readonly string[];
  /** By client key. */
  drafts: Readonly<Record<string, PickableField>>;
  builtinHidden: Readonly<Record<BuiltinField, boolean>>;
  /** The names of 標題 and 內容 as they were typed. */
  builtinLabels: Readonly<Record<BuiltinField, string>>;
}

/** The keys of the fields that a view can use, in their order. Hidden fields are left out. */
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
