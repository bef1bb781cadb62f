/** Why a control cannot be used while offline. */
export const OFFLINE_READ_ONLY_WORDS = '目前離線，只能閱讀';

/** Shown while offline in place of data that only the site has. */
export const NEEDS_CONNECTION_TO_VIEW_WORDS = '需要連線才能查看';

/** Shown if the program starts without a connection and without stored data. */
export const NEEDS_CONNECTION_WORDS = {
  title: '需要連線',
  hint: '請連上網路後重新整理。',
  retry: '重新整理',
} as const;

export function readOnlyReasonOf(online: boolean): string | null {
  return online ? null : OFFLINE_READ_ONLY_WORDS;
}
