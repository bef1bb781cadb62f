/** Why a control that would change something cannot be used offline. */
export const OFFLINE_READ_ONLY_WORDS = '目前離線，只能閱讀';

/** What stands, offline, in place of something that only the site can tell. */
export const NEEDS_CONNECTION_TO_VIEW_WORDS = '需要連線才能查看';

/** The screen of a start that found neither the site nor a copy to open from. */
export const NEEDS_CONNECTION_WORDS = {
  title: '需要連線',
  hint: '請連上網路後重新整理。',
  retry: '重新整理',
} as const;

export function readOnlyReasonOf(online: boolean): string | null {
  return online ? null : OFFLINE_READ_ONLY_WORDS;
}
