import { noneWords } from '../../async/read';

/** Replaces a blocked person's message, and its preview in the list. */
export const BLOCKED_LINE_WORDS = '已封鎖的成員傳送的訊息';
export const REVEAL_WORDS = '顯示';

export const blockActionWords = (name: string) => `封鎖 ${name}`;

/** The button that is shown after a report was sent. */
export const BLOCK_AFTER_REPORT_WORDS = '也封鎖這個人';

export const blockQuestion = (name: string) => ({
  title: `封鎖 ${name}？`,
  message: '對方不會知道。你不會再看到他的訊息、範本與通知，可以在設定的偏好中解除封鎖。',
  confirm: '封鎖',
});

export const BLOCK_FAILED_WORDS = '無法封鎖，請稍後再試。';

export const BLOCKED_PEOPLE_LABEL = '已封鎖的成員';
export const BLOCKED_PEOPLE_NOTE =
  '你不會看到他們的訊息、範本與通知，他們不會知道。解除封鎖之後，這些都會恢復。';
export const NO_BLOCKED_PEOPLE_WORDS = noneWords('你沒有封鎖任何人');
export const BLOCKED_PEOPLE_LOAD_FAILED = '無法載入已封鎖的成員，請稍後再試。';
export const UNBLOCK_WORDS = '解除封鎖';
export const UNBLOCK_FAILED_WORDS = '無法解除封鎖，請稍後再試。';
