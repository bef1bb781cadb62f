/**
 * Holds the Traditional Chinese wording for reporting a message or a template, from the title to
 * the outcome.
 */
export const REPORT_WORDS = {
  action: '檢舉',
  messageTitle: '檢舉訊息',
  templateTitle: '檢舉範本',
  reasonHeading: '為什麼要檢舉？',
  noteLabel: '說明（選填）',
  send: '送出檢舉',
  sending: '送出中…',
  close: '關閉',
  failed: '檢舉沒有送出，請再試一次。',
  received: '已收到檢舉，我們會在 24 小時內處理。',
} as const;
