export const NO_CODING_CONVERSATION_WORDS = '從左邊選一段對話。';
/** Shown while the conversation in the address is being read. */
export const OPENING_CODING_CONVERSATION_WORDS = '載入中…';

export const CODING_SIDEBAR_WORDS = {
  title: '程式開發',
  noComputer: '讀不到這台電腦，請稍後再試。',
  retry: '重試',
  createEnvironment: '建立環境',
  startWithCreate: '按「建立環境」開始。',
  newInFolder: '在這個環境開新對話',
  withoutEnvironment: '環境已刪除',
} as const;
