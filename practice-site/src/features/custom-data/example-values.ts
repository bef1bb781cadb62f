import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';

const WORDS = ['潮間帶', '燈塔', '漁港', '季風', '鹽田', '渡輪', '沙洲'];
const PEOPLE = ['lin', 'chen', 'wu'];
const DAY_MS = 86_400_000;
const SOME_DAY = Date.UTC(2026, 0, 5, 2);

/**
 * Made-up values, the same at each start. 關聯 fields and pictures stay empty, because they would need another row or a
 * file.
 */
const EXAMPLES: Record<CustomTableFieldType, ((at: number, field: CustomTableField) => unknown) | null> = {
  string: (at) => `${WORDS[at % WORDS.length]}的第 ${at + 1} 段說明`,
  number: (at) => ((at * 37) % 1000) + (at % 4) / 4,
  datetime(at, { datetime_mode: mode }) {
    const start = new Date(SOME_DAY + ((at * 7) % 365) * DAY_MS).toISOString();
    return mode === 'range' ? { start, end: new Date(Date.parse(start) + DAY_MS / 12).toISOString() } : start;
  },
  checkbox: (at) => at % 3 === 0,
  url: (at) => `https://books.example/${at + 1}`,
  email: (at) => `reader${at + 1}@books.example`,
  phone: (at) => `+88622345${String(at % 10_000).padStart(4, '0')}`,
  select: (at, { options }) => options?.[at % (options.length + 1)]?.id,
  user: (at) => PEOPLE[at % (PEOPLE.length + 1)],
  picture: null,
  relation: null,
  created_at: null,
  updated_at: null,
  created_by: null,
  row_id: null,
  rollup: null,
  formula: null,
};

/** Returns no value for every tenth row. Which rows these are differs from field to field. */
export function exampleValue(field: CustomTableField, at: number): unknown {
  if ((at + field.id) % 10 === 9) return undefined;
  const value = EXAMPLES[field.type as CustomTableFieldType]?.(at, field);
  return field.is_multiple && value !== undefined ? [value] : value;
}
