import { FIXED_TRUE_WORDS } from '@velmora/core/custom-table/field-editor/reads-as';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import { isKnownFieldType } from '@velmora/core/custom-table/field/field-type-traits';
import type { Site } from '../../../kit/site';
import { datetimeIn, datetimeText, momentText } from '../datetime-text';
import { itemsOf, readValue } from '../field-values';
import { wordsOfValue } from '../sent-value';
import type { RowReader } from '../row-reader';
import type { StoredRow } from '../stored-row';
import { listCell, textsInCell } from './csv-file';

type ReadsText = (text: string, field: CustomTableField, isDayFirst: boolean) => unknown;

const asTyped: ReadsText = (text) => text;

/** How an import turns the text of a cell into a value, by field type. Types without an entry are skipped. */
const READS_TEXT: Partial<Record<CustomTableFieldType, ReadsText>> = {
  string: asTyped,
  url: asTyped,
  email: asTyped,
  phone: asTyped,
  number(text) {
    const plain = text
      .normalize('NFKC')
      .replace('−', '-')
      .replace(NO_MONEY, '0')
      .replace(CURRENCY, '')
      .replace(/ ?元$/, '')
      .replace(IN_BRACKETS, '-$1')
      .replace(PERCENT, 'e-2');
    return GROUPED_NUMBER.test(plain) ? plain.replaceAll(',', '') : plain;
  },
  datetime: (text, field, isDayFirst) =>
    datetimeIn(
      text
        .normalize('NFKC')
        .replaceAll(YEAR_LAST, isDayFirst ? '$3/$2/$1' : '$3/$1/$2')
        .replaceAll(ENGLISH_HALF_DAY, inChinese)
        .replaceAll(CHINESE_DAY, '$1/$2/$3 ')
        .replaceAll(WEEKDAY, ' ')
        .replaceAll(HALF_DAY_HOUR, hourOfDay)
        .replaceAll(TAIWAN_YEAR, dayOfTaiwan)
        .replaceAll(/ +/g, ' ')
        .trim(),
      field,
    ),
  checkbox(text, { checkbox_true_text: yes, checkbox_false_text: no }) {
    if (text === yes || text === no) return text === yes;
    // Spreadsheets write TRUE and FALSE.
    const word = text.toLowerCase();
    return FIXED_TRUE_WORDS.includes(word) || (FALSE_WORDS.includes(word) ? false : undefined);
  },
  select: (text, { options }) => options?.find(({ name }) => name.trim() === text)?.id,
  // The person who imports chooses how these texts are matched with people.
  user: asTyped,
};

const FALSE_WORDS = ['否', 'false', '0', 'n'];
const GROUPED_NUMBER = /^-?[1-9]\d{0,2}(?:,\d{3})+(?:\.\d+)?(?:e-2)?$/;

/** The currency sign of a cell with a money format, such as NT$1,250. In accounting, a loss is in brackets: (1,250). */
const CURRENCY = /(?<=^[-(]?)(?:(?:NT|US|HK)?\$|[¥€£]) ?/i;
/** How the accounting format writes a zero. */
const NO_MONEY = /^(?:(?:NT|US|HK)?\$|[¥€£]) *-$/i;
const IN_BRACKETS = /^\((.+)\)$/;
const PERCENT = / ?%$/;

/** 3/8/2026 is the 8th of March in the United States, and the 3rd of August in Hong Kong. */
const YEAR_LAST = /(?<!\d)(\d{1,2})\/(\d{1,2})\/(\d{4})(?!\d)/g;
const ENGLISH_HALF_DAY = /(\d{1,2}:\d{2}(?::\d{2})?) ?(AM|PM)/gi;
const inChinese = (_: string, clock: string, half: string) =>
  `${half.toUpperCase() === 'PM' ? '下午' : '上午'} ${clock}`;

/** Whether a column writes the day before the month: one of its dates, such as 25/12/2026, can mean nothing else. */
export const isDayFirst = (cells: string[]): boolean =>
  cells.some((cell) =>
    [...cell.normalize('NFKC').matchAll(YEAR_LAST)].some(([, first]) => Number(first) > 12),
  );

/** Spreadsheets in Chinese write a long date as 2026年3月8日 星期日. Others write 2026.3.8. */
const CHINESE_DAY = /(\d+) ?[年.] ?(\d{1,2}) ?[月.] ?(\d{1,2})(?: ?日)?/g;
const WEEKDAY = /星期[一二三四五六日]|\([一二三四五六日]\)/g;

/**
 * In Taiwan 2026 is also the year 115: 115/3/8 or 民國115年3月8日. Without 民國, a year below 50 is refused: 26/3/8 may be
 * in 2026 or in 1937.
 */
const TAIWAN_YEAR = /(?<!\d)(?:民國 ?|(?=[5-9]\d\/|\d{3}\/))(\d{2,3})\/(\d{1,2})\/(\d{1,2})(?!\d)/g;
const dayOfTaiwan = (_: string, year: string, month: string, day: string) =>
  `${Number(year) + 1911}/${month}/${day}`;

/** Spreadsheets in Chinese write 下午 02:30. */
const HALF_DAY_HOUR = /(上午|下午) ?(\d{1,2})(?=:)/g;
const hourOfDay = (_: string, half: string, hour: string) =>
  String((Number(hour) % 12) + (half === '下午' ? 12 : 0));

export const takesImport = ({ type }: CustomTableField): boolean =>
  isKnownFieldType(type) && !!READS_TEXT[type];

/** Splits a cell into texts that each name one item. */
export const textsOf = (cell: string, field: CustomTableField): string[] => {
  if (cell.trim() === '') return [];
  if (field.is_multiple) return textsInCell(cell);
  return [field.type === 'string' ? cell : cell.trim()];
};

/** Converts a text from a cell into items. Returns null if the field does not accept the text. */
export function itemsIn(
  site: Site,
  text: string,
  field: CustomTableField,
  dayFirst = false,
): unknown[] | null {
  const value = READS_TEXT[field.type as CustomTableFieldType]?.(text, field, dayFirst);
  if (value === undefined) return null;
  const items = readValue(site, { ...field, is_multiple: false }, value);
  return typeof items === 'string' ? null : items;
}

/** The site's times have fractions of a second, which no spreadsheet can read. */
const PART_OF_SECOND = /\.\d+Z$/;

/** Returns the text of one cell in an export. */
export function cellOf(
  reader: RowReader,
  row: StoredRow,
  field: CustomTableField,
  people: 'email' | 'name',
): string {
  const { site } = reader;
  const items = itemsOf(row, field);
  const texts = (words: (item: unknown) => string) => {
    const each = items.map(words).filter((text) => text !== '');
    return field.is_multiple ? listCell(each) : (each[0] ?? '');
  };
  switch (field.type) {
    case 'checkbox':
      return items.length > 0 ? field.checkbox_true_text || '是' : field.checkbox_false_text || '否';
    case 'datetime':
      return texts(datetimeText);
    case 'created_at':
    case 'updated_at':
      return texts((item) => momentText(String(item).replace(PART_OF_SECOND, '.000Z')));
    case 'user':
    case 'created_by':
      return texts((id) => site.tables.people.get(String(id))?.[people] ?? '');
    case 'picture':
      return texts((item) => new URL((item as { url: string }).url, site.address).href);
    case 'relation': {
      const seen = items.map((id) => site.tables.customRows.get(String(id))).filter((each) => !!each);
      const titles = seen.filter(
        (each) => !each.trashedAt && reader.sees(each) && reader.seesCard(each, 'title'),
      );
      return listCell(titles.map(({ title }) => title));
    }
    case 'rollup':
    case 'formula':
      return wordsOfValue(reader, row, field);
    case 'select':
      return texts((id) => field.options?.find((option) => option.id === id)?.name ?? '');
    default:
      return texts(String);
  }
}
