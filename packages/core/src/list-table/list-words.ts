/** Shown if a list could not be read and the site sent no message. */
export const LIST_LOAD_FAILED = '載入清單失敗，請再試一次。';

export const LIST_ACT_FAILED = '沒有完成，請再試一次。';
