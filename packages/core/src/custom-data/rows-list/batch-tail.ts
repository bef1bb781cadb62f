/**
 * What follows the loaded rows: nothing, the first batch that is still being read, a later batch that is being read,
 * more rows that can be loaded, or a batch that failed and can be read again.
 */
export type BatchTail = 'ended' | 'waiting' | 'reading' | 'more' | 'failed';
