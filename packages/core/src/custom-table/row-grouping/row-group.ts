/*
 * Finds the group that a row belongs to, and the name under which a group is shown. One function
 * turns a field value into a token, the other turns a group's key into words, a person or an
 * option. Both branch on `groupKindOf`, and a null key means the group without a value.
 */
import type { CustomDataRow } from '../../custom-data/row/custom-data-row';
import type { CustomTableField } from '../field/custom-table-field';
import { EMPTY_GROUP_TOKEN, groupTokenOf, TICKED_KEY } from './group-token';
import { groupKindOf } from './row-grouping';
import { toUserShape, UNKNOWN_PERSON_NAME } from '../field/person-value';

/** The name of a group, and how it is shown. */
export type GroupNaming =
  | { kind: 'words'; words: string }
  | { kind: 'person'; name: string; avatarUrl: string | null }
  | { kind: 'option'; words: string; colour: string | null };

const GROUP_WORDS = { empty: '未填', ticked: '已勾選', unticked: '未勾選' };

/** The token of the group in which the site puts a row. */
export function groupTokenOfRow(row: Pick<CustomDataRow, 'field_values'>, field: CustomTableField): string {
  const kind = groupKindOf(field);
  const value = row.field_values[field.id];
  // Only a strict `true` is ticked; `false` and a missing value share the token `none`.
  if (kind === 'tick') return value === true ? groupTokenOf(TICKED_KEY) : EMPTY_GROUP_TOKEN;
  if (kind === 'person') return groupTokenOf(firstPersonOf(value));
  // An id that is no longer among the options also falls into the group without a value.
  const option = field.options?.find(({ id }) => id === value);
  return groupTokenOf(option?.id ?? null);
}

export function groupNameOf(
  field: CustomTableField,
  {
    key,
    person,
  }: { key: string | null; person?: { name: string | null; avatarUrl: string | null } | undefined },
): GroupNaming {
  const words = (text: string): GroupNaming => ({ kind: 'words', words: text });
  const kind = groupKindOf(field);
  // This comes before the general null check, because a null key means 未勾選 here and not 未填.
  if (kind === 'tick') return words(key === null ? GROUP_WORDS.unticked : GROUP_WORDS.ticked);
  if (key === null) return words(GROUP_WORDS.empty);
  if (kind === 'person') {
    const { name, avatarUrl } = person ?? { name: null, avatarUrl: null };
    return { kind: 'person', name: name ?? UNKNOWN_PERSON_NAME, avatarUrl };
  }
  const option = field.options?.find(({ id }) => id === key);
  if (!option) return words(GROUP_WORDS.empty);
  return { kind: 'option', words: option.name, colour: field.option_colors?.[option.id] ?? null };
}

/**
 * Treats a single value as a list of one, and skips entries that `toUserShape` does not accept.
 */
function firstPersonOf(value: unknown): string | null {
  const entries: unknown[] = Array.isArray(value) ? value : [value];
  for (const entry of entries) {
    const person = toUserShape(entry);
    if (person) return person.id;
  }
  return null;
}
