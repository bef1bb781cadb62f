import { isPlainRecord } from '@velmora/core/value/is-plain-record';

/** For each right to change that the site sends, the value that withholds it. Rights to read stay. */
const WRITE_PERMISSION_KEYS: Record<string, boolean> = {
  read_only: true,

  can_edit: false,
  can_delete: false,
  can_share: false,
  can_publish: false,
  can_manage: false,

  can_edit_table: false,
  can_edit_fields: false,
  can_create_row: false,
  can_create_views: false,

  can_trash: false,
  can_delete_forever: false,

  editable: false,
  canDeleteForever: false,
};

/** Under each of these keys, the site sends what the reader may do with each card or choice. */
const WORD_MAP_KEYS = ['field_words', 'field_access', 'option_words', 'option_access'];

/** A copy of an answer in which nobody may change anything, so that every screen draws it for reading. */
export function readOnlyAnswer(answer: unknown): unknown {
  if (Array.isArray(answer)) return answer.map(readOnlyAnswer);
  if (!isPlainRecord(answer)) return answer;
  return Object.fromEntries(
    Object.entries(answer).map(([key, value]) => {
      if (Object.hasOwn(WRITE_PERMISSION_KEYS, key)) return [key, WRITE_PERMISSION_KEYS[key]];
      if (WORD_MAP_KEYS.includes(key) && isPlainRecord(value)) return [key, viewOnly(value)];
      return [key, readOnlyAnswer(value)];
    }),
  );
}

/** What the reader may see or edit becomes "view". A list of the choices that may be picked becomes empty. */
const viewOnly = (words: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(words).map(([key, word]) => [key, Array.isArray(word) ? [] : 'view']));
