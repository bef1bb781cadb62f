import { isPlainRecord } from '@velmora/core/value/is-plain-record';

/**
 * For each permission to change something that the site sends, the value that denies it. Permissions to read are not
 * changed.
 */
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

/** Under each of these keys, the site sends the permissions for each field or choice. */
const PERMISSION_MAP_KEYS = ['field_words', 'field_access', 'option_words', 'option_access'];

/** Returns a copy of a response without permissions to change anything, so that every screen is read-only. */
export function readOnlyAnswer(answer: unknown): unknown {
  if (Array.isArray(answer)) return answer.map(readOnlyAnswer);
  if (!isPlainRecord(answer)) return answer;
  return Object.fromEntries(
    Object.entries(answer).map(([key, value]) => {
      if (Object.hasOwn(WRITE_PERMISSION_KEYS, key)) return [key, WRITE_PERMISSION_KEYS[key]];
      if (PERMISSION_MAP_KEYS.includes(key) && isPlainRecord(value)) return [key, viewOnly(value)];
      return [key, readOnlyAnswer(value)];
    }),
  );
}

/** Permissions to see or edit become "view". A list of allowed choices becomes empty. */
const viewOnly = (permissions: Record<string, unknown>) =>
  Object.fromEntries(
    Object.entries(permissions).map(([key, permission]) => [key, Array.isArray(permission) ? [] : 'view']),
  );
