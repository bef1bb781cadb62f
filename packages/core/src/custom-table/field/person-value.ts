import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { textOrNull } from '../../text/text-or-null';

/** A person in the value of a 人員 field. */
export interface PersonValue {
  id: string;
  name: string | null;
  avatarUrl: string | null;
}

export const UNKNOWN_PERSON_NAME = '（未知）';

/** The names and pictures of people, for values that contain only their ids. */
export interface KnownPeople {
  names: ReadonlyMap<string, string>;
  avatarUrls: ReadonlyMap<string, string>;
}

/** Reads one entry of a 人員 value. Null if it has no id. */
export function toUserShape(entry: unknown, known?: KnownPeople): PersonValue | null {
  if (isFilledText(entry)) {
    return {
      id: entry,
      name: known?.names.get(entry) ?? null,
      avatarUrl: known?.avatarUrls.get(entry) ?? null,
    };
  }
  if (!isPlainRecord(entry) || !isFilledText(entry.id)) return null;
  return { id: entry.id, name: textOrNull(entry.name), avatarUrl: textOrNull(entry.avatarUrl) };
}
