import type { DatetimeRange } from '@velmora/core/datetime/datetime-field';
import {
  MOST_FIELD_PICTURES,
  TOO_MANY_FIELD_PICTURES,
} from '@velmora/core/custom-table/field-input/picture-values';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import { exactNumber, isLongNumber } from '@velmora/core/form/exact-number';
import { isBlankLikeTheServer } from '@velmora/core/custom-table/trim-like-the-server';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { isWebAddress } from '@velmora/core/text/is-web-address';
import type { Site } from '../../kit/site';
import { avatarUrlOf } from '../../shared/people';
import { linkedRows, type StoredRow } from './stored-row';
import { dateWords } from './taipei-clock';

const LONG_NUMBER = '這個數字太長，存成數字會變成另一個數字。請改用「文字」。';

/**
 * How the site reads, sends and sorts the values of one field type. Every value is a list of items, also for a field
 * that holds only one.
 */
export interface FieldValueKind {
  /** Returns an item as it is stored, or undefined if it does not fit. Missing for types that nobody can write. */
  read?(item: unknown, field: CustomTableField, site: Site): unknown;
  /** The message that says which values fit. */
  expects?: string | ((items: unknown[]) => string);
  /** The value of a type that the site fills. */
  ofRow?(row: StoredRow): unknown[];
  /** Returns an item in the form that a response has. Without this function, items are sent as they are stored. */
  send?(item: unknown, site: Site): unknown;
  /** The value by which rows are sorted. Missing for types by which rows cannot be sorted. */
  orderOf?(item: unknown, field: CustomTableField, site: Site): string | number;
  /** An item in words, for a search and for the title of a card. */
  wordsOf?(item: unknown, field: CustomTableField, site: Site): string;
}

const MOST_CHARACTERS = 1000;

const text = (expects: string, fits: (words: string) => boolean = () => true): FieldValueKind => ({
  read: (item) =>
    typeof item === 'string' && [...item].length <= MOST_CHARACTERS && fits(item) ? item : undefined,
  expects,
  orderOf: String,
  wordsOf: String,
});

const instant = { orderOf: String, wordsOf: (item) => dateWords(String(item)) } satisfies FieldValueKind;

const person = {
  send: (id, site) => personValueOf(site, String(id)),
  orderOf: (id, _, site) => personValueOf(site, String(id)).name ?? '',
  wordsOf: (id, _, site) => personValueOf(site, String(id)).name ?? '',
} satisfies FieldValueKind;

export const FIELD_VALUES: Record<CustomTableFieldType, FieldValueKind> = {
  string: text(`文字最多 ${MOST_CHARACTERS} 個字。`),
  url: text('請輸入完整的網址。', isWebAddress),
  email: text('請輸入完整的電子郵件。', (words) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(words)),
  phone: text('請輸入電話號碼。', (words) => /^[+(\d][\d\s\-()#xX,.]{2,49}$/.test(words)),
  number: {
    read(item) {
      const number = typeof item === 'string' ? exactNumber(item) : item;
      return Number.isFinite(number) ? number : undefined;
    },
    expects: (items) => (items.some((item) => isLongNumber(String(item))) ? LONG_NUMBER : '請輸入數字。'),
    orderOf: Number,
    wordsOf: String,
  },
  datetime: {
    read: readMoment,
    expects: '請選擇日期時間。',
    orderOf: (item) => startOf(item),
    wordsOf: (item) => [...new Set([startOf(item), endOf(item)].map(dateWords))].join(' ~ '),
  },
  checkbox: {
    // An unticked box is stored as no value at all.
    read: (item) => (item === true ? true : undefined),
    expects: '請勾選或取消勾選。',
    orderOf: Number,
    wordsOf: (_, { checkbox_true_text: words }) => words,
  },
  select: {
    read: (item, { options }) => (options?.some(({ id }) => id === item) ? item : undefined),
    expects: '沒有這個選項。',
    orderOf: (item, { options }) => options?.findIndex(({ id }) => id === item) ?? -1,
    wordsOf: (item, { options }) => options?.find(({ id }) => id === item)?.name ?? '',
  },
  user: {
    ...person,
    read(item, _, { tables }) {
      const id = idIn(item);
      return id !== null && tables.people.get(id) ? id : undefined;
    },
    expects: '找不到這個人員。',
  },
  picture: {
    read: readPicture,
    send: (item, { address }) => {
      const { url, thumbUrl, ...more } = item as StoredPicture;
      const whole = (path: string) => new URL(path, address).href;
      return { ...more, url: whole(url), ...(thumbUrl && { thumbUrl: whole(thumbUrl) }) };
    },
    expects: '這不是圖片。',
  },
  relation: {
    read(item, field, { tables }) {
      const id = idIn(item);
      return id !== null && tables.customRows.get(id)?.tableId === field.relation_table_id ? id : undefined;
    },
    expects: '找不到要關聯的資料。',
    wordsOf: (id, _, { tables }) => linkedRows(tables, [id])[0]?.title ?? '',
  },
  created_at: { ...instant, ofRow: (row) => [row.createdAt] },
  updated_at: { ...instant, ofRow: (row) => [row.updatedAt] },
  created_by: { ...person, ofRow: (row) => [row.createdBy] },
  row_id: { ofRow: (row) => [row.id], wordsOf: String },
  // These two are worked out from other fields, not from one row's own items.
  rollup: {},
  formula: {},
};

export const fieldValueKind = (type: string): FieldValueKind =>
  Object.hasOwn(FIELD_VALUES, type) ? FIELD_VALUES[type as CustomTableFieldType] : {};

/** Returns the items to store for a sent value, or the message of its refusal. */
export function readValue(site: Site, field: CustomTableField, value: unknown): unknown[] | string {
  const { read, expects: expected = '這個欄位的格式不對。' } = fieldValueKind(field.type);
  if (!read) return '這個欄位不能修改。';
  const given = givenItems(value).filter((item) => !isEmpty(item));
  const expects = typeof expected === 'string' ? expected : expected(given);
  // A field with a single value refuses a list, even a list of one. Only 關聯 takes both.
  if (Array.isArray(value) && !field.is_multiple && field.type !== 'relation') return expects;
  if (given.length > 1 && !field.is_multiple) return '這個欄位只能放一個值。';
  if (field.type === 'picture' && given.length > MOST_FIELD_PICTURES) return TOO_MANY_FIELD_PICTURES;
  const items = given.map((item) => read(item, field, site));
  return items.includes(undefined) ? expects : items;
}

/** The input of a 關聯 field sends its whole value, as a response holds it. Only the ids of its rows count. */
function givenItems(value: unknown): unknown[] {
  if (isPlainRecord(value) && Array.isArray(value.rows)) return value.rows;
  return Array.isArray(value) ? value : [value];
}

const isEmpty = (item: unknown) =>
  item === null ||
  item === undefined ||
  item === false ||
  (typeof item === 'string' && isBlankLikeTheServer(item));

/** The items of a field's value; none for an empty one. */
export const itemsOf = (row: StoredRow, field: CustomTableField): unknown[] =>
  fieldValueKind(field.type).ofRow?.(row) ?? row.values[field.id] ?? [];

/** The items without the links to rows in the trash, which no cell shows. */
export const shownItemsOf = ({ tables }: Site, row: StoredRow, field: CustomTableField): unknown[] => {
  const items = itemsOf(row, field);
  return field.type === 'relation' ? linkedRows(tables, items).map(({ id }) => id) : items;
};

/** The first and the last moment of a 日期時間 item. */
export const startOf = (item: unknown): string =>
  typeof item === 'string' ? item : (item as DatetimeRange).start;
export const endOf = (item: unknown): string =>
  typeof item === 'string' ? item : ((item as DatetimeRange).end ?? startOf(item));

function idIn(item: unknown): string | null {
  const id = isPlainRecord(item) ? item.id : item;
  return typeof id === 'string' || typeof id === 'number' ? String(id) : null;
}

export function personValueOf(site: Site, id: string) {
  const known = site.tables.people.get(id);
  return { id, name: known?.name ?? null, avatarUrl: known ? avatarUrlOf(site, known) : null };
}

function readMoment(item: unknown, { datetime_mode: mode }: CustomTableField): unknown {
  const instantOf = (value: unknown) =>
    typeof value === 'string' && !Number.isNaN(Date.parse(value)) ? new Date(value).toISOString() : undefined;
  if (mode !== 'range') return instantOf(item);
  if (!isPlainRecord(item)) return undefined;
  const start = instantOf(item.start);
  // This range has no end yet.
  if (start && item.end === null) return { start, end: null };
  const end = instantOf(item.end);
  return start && end && start <= end ? { start, end } : undefined;
}

interface StoredPicture {
  /** For a file of this site, only the path, because the site may have another port at its next start. */
  url: string;
  thumbUrl?: string;
  name?: string;
}

function readPicture(item: unknown, _: CustomTableField, { address }: Site): StoredPicture | undefined {
  const { url, name, thumbUrl }: Record<string, unknown> = isPlainRecord(item) ? item : { url: item };
  const pathOf = (given: unknown) => {
    if (typeof given !== 'string') return undefined;
    const path = given.startsWith(`${address}/`) ? given.slice(address.length) : given;
    return path.startsWith('/media/') || isWebAddress(path) ? path : undefined;
  };
  const [path, thumbPath] = [pathOf(url), pathOf(thumbUrl)];
  if (!path) return undefined;
  return { url: path, ...(thumbPath && { thumbUrl: thumbPath }), ...(typeof name === 'string' && { name }) };
}
