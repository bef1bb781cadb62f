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

/** How a page groups its rows. The device keeps it for each view. */
export interface RowGroupingSetting {
  /** The Group Field's id. Null while the rows are not grouped. */
  field: string | null;
  order: SortDirection;
  /** Leaves out the groups without rows. */
  hideEmpty: boolean;
  /** The tokens of the groups that the person hid. They are read with their count alone. */
  hidden: string[];
  folded: string[];
}

export type GroupKind = 'option' | 'tick' | 'person';

export const GROUP_ORDER_WORDS: Record<GroupKind, Record<SortDirection, string>> = {
  option: { asc: '依選項順序', desc: '依選項倒序' },
  tick: { asc: '已勾選在前', desc: '未勾選在前' },
  person: { asc: '姓名由 A 到 Z', desc: '姓名由 Z 到 A' },
};

/** Why a page that draws the rows of several views offers no Group Field. */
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

/** A row is in one group only. Of several people the first one counts, but several choices have no first one. */
export function groupKindOf({ type, is_multiple }: Pick<CustomTableField, 'type' | 'is_multiple'>) {
  if (type === 'select' && is_multiple) return null;
  return isKnownFieldType(type) ? GROUP_KIND_OF_TYPE[type] : null;
}

export const groupFieldOffersOf = (table: CustomTable, fieldWords?: FieldAccessMap): SortOffer<GroupKind>[] =>
  enabledFields(table).flatMap((field) => {
    const kind = groupKindOf(field);
    const isOffered = kind && seesEntry(fieldWords, fieldTokenOf(field.id));
    return isOffered ? [{ key: String(field.id), label: field.name, kind }] : [];
  });

/** A kept grouping as the table offers it now. */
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

/** Another field starts anew, since the tokens belong to the field before. */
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

/** Forgets the hidden groups of choices that the field no longer has. */
export function dropGoneHidden(grouping: RowGroupingSetting, field: CustomTableField): RowGroupingSetting {
  if (groupKindOf(field) !== 'option') return grouping;
  const isGone = (token: string) =>
    token !== EMPTY_GROUP_TOKEN && !field.options?.some(({ id }) => id === groupKeyOf(token));
  return grouping.hidden.some(isGone)
    ? { ...grouping, hidden: grouping.hidden.filter((token) => !isGone(token)) }
    : grouping;
}

/** The groups that a read answers by their count alone. */
export const skipTokensOf = ({ hidden }: RowGroupingSetting): string[] => hidden;

/** The groups whose figures a read leaves out. A folded group still shows its own. */
export const skipFigureTokensOf = ({ hidden }: RowGroupingSetting): string[] => hidden;

/** The groups that a screen draws. */
export const shownGroupsOf = <
  Group extends { token: string; count: number | null; rows: readonly unknown[] },
>(
  groups: readonly Group[],
  { hidden, hideEmpty }: RowGroupingSetting,
): Group[] =>
  groups.filter(
    ({ token, count, rows }) => !hidden.includes(token) && !(hideEmpty && (count ?? rows.length) === 0),
  );

/** What the 排序 button counts. */
export const sortMenuCount = (lines: readonly SortLine[], grouping: RowGroupingSetting): number =>
  activeSortLineCount(lines) + (grouping.field === null ? 0 : 1);

const tokensOf = (raw: unknown): string[] =>
  Array.isArray(raw) ? raw.filter((token): token is string => typeof token === 'string') : [];

const toggled = (tokens: readonly string[], token: string): string[] =>
  tokens.includes(token) ? tokens.filter((each) => each !== token) : [...tokens, token];
