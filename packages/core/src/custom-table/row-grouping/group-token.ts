/** The key of the group of ticked rows under a 核取方塊 field. */
export const TICKED_KEY = 'ticked';

/** The token of the Empty Group, whose key is null. */
export const EMPTY_GROUP_TOKEN = 'none';

const PREFIX = 'key:';

/** The text by which the device and the requests know a group. `key` is a choice's id, a person's id or the ticked key. */
export const groupTokenOf = (key: string | null): string => (key === null ? EMPTY_GROUP_TOKEN : PREFIX + key);

export const groupKeyOf = (token: string): string | null =>
  token.startsWith(PREFIX) ? token.slice(PREFIX.length) : null;
