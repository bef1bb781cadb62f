export const BELL_NAME = '通知';

/** Never wider than two characters. */
export const bellCount = (unread: number): string => (unread > 9 ? '9+' : String(unread));

/** What a screen reader hears: the whole count. */
export const bellLabel = (unread: number): string =>
  unread > 0 ? `${BELL_NAME}，${unread} 則未讀` : BELL_NAME;
