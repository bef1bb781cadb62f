export const BELL_NAME = '通知';

/** At most two characters. */
export const bellCount = (unread: number): string => (unread > 9 ? '9+' : String(unread));

/** The accessible name, with the exact number. */
export const bellLabel = (unread: number): string =>
  unread > 0 ? `${BELL_NAME}，${unread} 則未讀` : BELL_NAME;
