import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import { isKnownFieldType } from '@velmora/core/custom-table/field/field-type-traits';
import { FIXED_TRUE_WORDS, isDateText } from '@velmora/core/custom-table/field-editor/reads-as';
import { typeChangeCost } from '@velmora/core/custom-table/field-editor/type-change-cost';
import { textOrNull } from '@velmora/core/text/text-or-null';
import type { Site } from '../../kit/site';
import { datetimeIn, datetimeText } from '../custom-data/datetime-text';
import { startOf } from '../custom-data/field-values';

type WordsOf = (item: unknown, field: CustomTableField, site: Site) => string | null;

/** Turns an item into text when its field gets another type. Null if nothing of it can be kept. */
const WORDS_OF: Partial<Record<CustomTableFieldType, WordsOf>> = {
  string: textOrNull,
  number: String,
  datetime: datetimeText,
  checkbox: (_, field) => field.checkbox_true_text || '是',
  url: textOrNull,
  email: textOrNull,
  phone: textOrNull,
  select: (item, { options }) => options?.find(({ id }) => id === item)?.name ?? null,
  user: (item, _, { tables }) => tables.people.get(String(item))?.email ?? null,
  picture: (item, _, { address }) => new URL((item as { url: string }).url, address).href,
};

type ItemIn = (words: string, field: CustomTableField, site: Site) => unknown;

/**
 * Turns the text from `WORDS_OF` into an item of the new type. For types without an entry, the text itself is the item.
 */
const ITEM_IN: Partial<Record<CustomTableFieldType, ItemIn>> = {
  datetime: (words, field) => (words.split(' ~ ').every(isDateText) ? datetimeIn(words, field) : null),
  checkbox: (words, field) => [field.checkbox_true_text, ...FIXED_TRUE_WORDS].includes(words),
  select: (words, { options }) => options?.find(({ name }) => name === words)?.id ?? null,
  user: (words, _, { tables }) => tables.people.find({ email: words })?.id ?? null,
  picture: (words, _, { address }) => (words.startsWith(`${address}/media/`) ? words : null),
};

/** Converts the items of a value whose field was changed, and leaves out what the field can no longer hold. */
export function convertedItems(
  site: Site,
  items: unknown[],
  was: CustomTableField,
  now: CustomTableField,
): unknown[] {
  const kept = now.is_multiple ? items : items.slice(0, 1);
  if (was.type === now.type) {
    if (now.type !== 'datetime' || was.datetime_mode === now.datetime_mode) return kept;
    return kept.map((item) =>
      now.datetime_mode === 'range' ? { start: startOf(item), end: null } : startOf(item),
    );
  }
  // The person was warned before the save that this change deletes the values.
  if (!isKnownFieldType(was.type) || typeChangeCost(was, now) === 'wipe') return [];
  const wordsOf = WORDS_OF[was.type];
  const itemIn = isKnownFieldType(now.type) ? ITEM_IN[now.type] : undefined;
  return kept.flatMap((item) => {
    const words = wordsOf?.(item, was, site)?.trim();
    if (!words) return [];
    const converted = itemIn ? itemIn(words, now, site) : words;
    return converted === null || converted === undefined || converted === false ? [] : [converted];
  });
}
