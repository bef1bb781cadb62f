/** Offered once a report was sent. */
export const BLOCK_AFTER_REPORT_WORDS = '也封鎖這個人';
