import { isPlainRecord } from '../../value/is-plain-record';
import type { CustomTableField } from '../field/custom-table-field';
import type { CustomTableFieldType } from '../field/field-type';
import { isKnownFieldType } from '../field/field-type-traits';
import { enabledFields } from '../table/table-fields';
import { fieldTokenOf } from '../field-layout/field-layout';
import { activeSortLineCount, type SortDirection, type SortLine } from '../row-order/sort-line';
import type { SortOffer } from '../row-order/sort-offers';
import type { CustomTable } from '../table/custom-table';
import { seesEntry, type FieldAccessMap } from '../table/field-access';
import { EMPTY_GROUP_TOKEN, groupKeyOf } from './group-token';

/** How the rows of a view are grouped. It is stored on the device for each view. */
export interface RowGroupingSetting {
  /** The id of the field by which rows are grouped. Null if they are not grouped. */
  field: string | null;
  order: SortDirection;
  /** Whether groups without rows are left out. */
  hideEmpty: boolean;
  /** The tokens of the groups that the person has hidden. For these, only the number of rows is read. */
  hidden: string[];
  folded: string[];
}

export type GroupKind = 'option' | 'tick' | 'person';

export const GROUP_ORDER_WORDS: Record<GroupKind, Record<SortDirection, string>> = {
  option: { asc: '依選項順序', desc: '依選項倒序' },
  tick: { asc: '已勾選在前', desc: '未勾選在前' },
  person: { asc: '姓名由 A 到 Z', desc: '姓名由 Z 到 A' },
};

/** Shown if rows of several views are listed, because they cannot be grouped. */
export const SEVERAL_VIEWS_GROUPING_LINE = '只選一個看板時才能設定群組。';

export const NO_GROUPING: Readonly<RowGroupingSetting> = Object.freeze({
  field: null,
  order: 'asc',
  hideEmpty: false,
  hidden: [],
  folded: [],
});

const GROUP_KIND_OF_TYPE: Record<CustomTableFieldType, GroupKind | null> = {
  string: null,
  number: null,
  datetime: null,
  checkbox: 'tick',
  url: null,
  email: null,
  phone: null,
  select: 'option',
  user: 'person',
  picture: null,
  relation: null,
  created_at: null,
  updated_at: null,
  created_by: null,
  row_id: null,
  rollup: null,
  formula: null,
};

/**
 * Null if rows cannot be grouped by the field, because each row must be in exactly one group. For several people the
 * first one counts, but several options have no first one.
 */
export function groupKindOf({ type, is_multiple }: Pick<CustomTableField, 'type' | 'is_multiple'>) {
  if (type === 'select' && is_multiple) return null;
  return isKnownFieldType(type) ? GROUP_KIND_OF_TYPE[type] : null;
}

export const groupFieldOffersOf = (
  table: CustomTable,
  fieldAccess?: FieldAccessMap,
): SortOffer<GroupKind>[] =>
  enabledFields(table).flatMap((field) => {
    const kind = groupKindOf(field);
    const isOffered = kind && seesEntry(fieldAccess, fieldTokenOf(field.id));
    return isOffered ? [{ key: String(field.id), label: field.name, kind }] : [];
  });

/** Reads a stored grouping. Parts that are no longer offered are dropped. */
export function groupingOf(kept: unknown, offers: readonly { key: string }[]): RowGroupingSetting {
  if (!isPlainRecord(kept)) return NO_GROUPING;
  const { field, order, hideEmpty, hidden, folded } = kept;
  if (typeof field !== 'string' || offers.every(({ key }) => key !== field)) return NO_GROUPING;
  return {
    field,
    order: order === 'desc' ? 'desc' : 'asc',
    hideEmpty: hideEmpty === true,
    hidden: tokensOf(hidden),
    folded: tokensOf(folded),
  };
}

/** Hidden and collapsed groups are reset, because their tokens belong to the previous field. */
export const withGroupField = (grouping: RowGroupingSetting, field: string | null): RowGroupingSetting => ({
  ...grouping,
  field,
  order: 'asc',
  hidden: [],
  folded: [],
});

export const toggleHidden = (grouping: RowGroupingSetting, token: string): RowGroupingSetting => ({
  ...grouping,
  hidden: toggled(grouping.hidden, token),
});

export const toggleFolded = (grouping: RowGroupingSetting, token: string): RowGroupingSetting => ({
  ...grouping,
  folded: toggled(grouping.folded, token),
});

export const setHideEmpty = (grouping: RowGroupingSetting, hideEmpty: boolean): RowGroupingSetting => ({
  ...grouping,
  hideEmpty,
});

/** Removes hidden groups whose options no longer exist. */
export function dropGoneHidden(grouping: RowGroupingSetting, field: CustomTableField): RowGroupingSetting {
  if (groupKindOf(field) !== 'option') return grouping;
  const isGone = (token: string) =>
    token !== EMPTY_GROUP_TOKEN && !field.options?.some(({ id }) => id === groupKeyOf(token));
  return grouping.hidden.some(isGone)
    ? { ...grouping, hidden: grouping.hidden.filter((token) => !isGone(token)) }
    : grouping;
}

/** The groups for which only the number of rows is read. */
export const skipTokensOf = ({ hidden }: RowGroupingSetting): string[] => hidden;

/** The groups for which no statistics are read. Collapsed groups still show theirs. */
export const skipFigureTokensOf = ({ hidden }: RowGroupingSetting): string[] => hidden;

/** The groups that are shown. */
export const shownGroupsOf = <
  Group extends { token: string; count: number | null; rows: readonly unknown[] },
>(
  groups: readonly Group[],
  { hidden, hideEmpty }: RowGroupingSetting,
): Group[] =>
  groups.filter(
    ({ token, count, rows }) => !hidden.includes(token) && !(hideEmpty && (count ?? rows.length) === 0),
  );

/** The number on the button 排序. */
export const sortMenuCount = (lines: readonly SortLine[], grouping: RowGroupingSetting): number =>
  activeSortLineCount(lines) + (grouping.field === null ? 0 : 1);

const tokensOf = (raw: unknown): string[] =>
  Array.isArray(raw) ? raw.filter((token): token is string => typeof token === 'string') : [];

const toggled = (tokens: readonly string[], token: string): string[] =>
  tokens.includes(token) ? tokens.filter((each) => each !== token) : [...tokens, token];
