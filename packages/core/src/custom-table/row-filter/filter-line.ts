import type { CustomTableField } from '../field/custom-table-field';
import type { CustomTableFieldType } from '../field/field-type';
import { isKnownFieldType } from '../field/field-type-traits';
import { enabledFields } from '../table/table-fields';
import { fieldTokenOf } from '../field-layout/field-layout';
import type { CustomTable } from '../table/custom-table';
import { seesEntry, type FieldAccessMap } from '../table/field-access';
import { BUILTIN_WORDS, showsTitle, titleNameOf } from '../table/builtin-names';
import type { FieldFilterKind } from './field-filter';

/** One line of the menu 篩選. */
export interface FilterLine {
  /** `title`, or the id of the field. Requests use the same key. */
  key: string;
  name: string;
  kind: FieldFilterKind;
  /** The type of the field, or `title`. */
  fieldType: string;
  /** Null for 標題. */
  field: CustomTableField | null;
}

export const TITLE_LINE_KEY = 'title';

/** Null for types that cannot be filtered. The site refuses such a filter. */
const FIELD_FILTER_KIND_OF_TYPE: Record<CustomTableFieldType, FieldFilterKind | null> = {
  string: 'text',
  number: 'number',
  datetime: 'moment',
  checkbox: 'checkbox',
  url: 'text',
  email: 'text',
  phone: 'text',
  select: 'option',
  user: 'person',
  picture: 'presence',
  relation: 'rows',
  created_at: 'moment',
  updated_at: 'moment',
  created_by: 'person',
  row_id: null,
  rollup: null,
  formula: null,
};

/** The types that also offer 空值 and 非空值: all that have a filter and can be empty, except check boxes. */
const PRESENCE_LINE_TYPES: ReadonlySet<string> = new Set<CustomTableFieldType | 'title'>([
  'title',
  'string',
  'url',
  'email',
  'phone',
  'number',
  'datetime',
  'select',
  'user',
  'relation',
  'picture',
]);

export const takesPresence = ({ fieldType }: Pick<FilterLine, 'fieldType'>) =>
  PRESENCE_LINE_TYPES.has(fieldType);

const fieldFilterKindOf = ({ type }: Pick<CustomTableField, 'type'>): FieldFilterKind | null =>
  isKnownFieldType(type) ? FIELD_FILTER_KIND_OF_TYPE[type] : null;

/**
 * The line for 標題 with its default name. It is always the same object, because a new one would render its component
 * again.
 */
const TITLE_FILTER_LINE: Readonly<FilterLine> = Object.freeze({
  key: TITLE_LINE_KEY,
  name: BUILTIN_WORDS.title,
  kind: 'text',
  fieldType: 'title',
  field: null,
});

export function titleLineOf(table: Pick<CustomTable, 'title_label'>): Readonly<FilterLine> {
  const name = titleNameOf(table);
  return name === TITLE_FILTER_LINE.name ? TITLE_FILTER_LINE : Object.freeze({ ...TITLE_FILTER_LINE, name });
}

export function fieldLineOf(field: CustomTableField): FilterLine | null {
  const kind = fieldFilterKindOf(field);
  return kind && { key: String(field.id), name: field.name, kind, fieldType: field.type, field };
}

/** The lines of the menu 篩選 in their order. */
export function filterLinesOf(table: CustomTable, fieldAccess?: FieldAccessMap): FilterLine[] {
  const fieldLines = enabledFields(table)
    .filter(({ id }) => seesEntry(fieldAccess, fieldTokenOf(id)))
    .flatMap((field) => fieldLineOf(field) ?? []);
  return showsTitle(table) ? [titleLineOf(table), ...fieldLines] : fieldLines;
}
