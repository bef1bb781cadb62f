import type { CustomTableField } from '../field/custom-table-field';
import type { CustomTableFieldType } from '../field/field-type';
import { isKnownFieldType } from '../field/field-type-traits';
import type { SortDirection } from './sort-line';

/** Decides the names of the two sort directions. */
export type SortKind = 'text' | 'number' | 'time' | 'tick' | 'option';

export const SORT_DIRECTION_WORDS: Record<SortKind, Record<SortDirection, string>> = {
  text: { asc: '由 A 到 Z', desc: '由 Z 到 A' },
  number: { asc: '由小到大', desc: '由大到小' },
  time: { asc: '由舊到新', desc: '由新到舊' },
  tick: { asc: '未勾選在前', desc: '已勾選在前' },
  option: { asc: '依選項順序', desc: '依選項倒序' },
};

export const NO_SORT_WORD = '不排序';

/**
 * Null for types by which the site cannot sort. People are sorted by name, options by their order in the field, and
 * several values by the first one.
 */
const SORT_KIND_OF_TYPE: Record<CustomTableFieldType, SortKind | null> = {
  string: 'text',
  number: 'number',
  datetime: 'time',
  checkbox: 'tick',
  url: 'text',
  email: 'text',
  phone: 'text',
  select: 'option',
  user: 'text',
  picture: null,
  relation: null,
  created_at: 'time',
  updated_at: 'time',
  created_by: 'text',
  row_id: null,
  rollup: null,
  formula: null,
};

export const sortKindOf = ({ type }: Pick<CustomTableField, 'type'>): SortKind | null =>
  isKnownFieldType(type) ? SORT_KIND_OF_TYPE[type] : null;

/** The key for sorting by a field. Fields that show when the row was made or changed use the row's own time. */
export const sortKeyOfField = ({ id, type }: Pick<CustomTableField, 'id' | 'type'>): string =>
  type === 'created_at' || type === 'updated_at' ? type : String(id);
