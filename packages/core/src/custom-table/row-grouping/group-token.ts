/** The key of the group of ticked rows under a 核取方塊 field. */
export const TICKED_KEY = 'ticked';

/** The token for the group of rows without a value, whose key is null. */
export const EMPTY_GROUP_TOKEN = 'none';

const PREFIX = 'key:';

/**
 * The text that identifies a group in local storage and in requests. `key` is the id of an option or a person, or
 * `TICKED_KEY`.
 */
export const groupTokenOf = (key: string | null): string => (key === null ? EMPTY_GROUP_TOKEN : PREFIX + key);

export const groupKeyOf = (token: string): string | null =>
  token.startsWith(PREFIX) ? token.slice(PREFIX.length) : null;
